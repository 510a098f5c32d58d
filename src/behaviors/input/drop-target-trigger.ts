import { isElement } from '../../core/declaration/brands';
import { Property } from '../../core/declaration/property';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { TriggerSetting } from './trigger-setting';

/** What a drag trigger is set to. The target is given as a binding. */
export class DropTargetTriggerConfiguration {
  static readonly className = 'DropTargetTriggerConfiguration';
  static readonly isBindable = true;

  @Property({ displayName: 'dropTarget', type: KorvelElement, onlyMetadatas: true })
  dropTarget!: unknown;

  triggerName!: string;
}

/** Marks the element that a drag trigger names as a drop target, for good. */
export class DropTargetTrigger extends TriggerSetting {
  static readonly className = 'DropTargetTrigger';

  @Property({
    displayName: 'Target',
    description: 'Target',
    type: KorvelElement,
    defaultValue: null,
  })
  dropTarget?: KorvelElement | null;

  readonly triggerName: string;

  /** All items of one template share the setting's identifier, so it cannot be the trigger's own. */
  constructor(
    readonly settingId: number,
    settings: DropTargetTriggerConfiguration,
  ) {
    super();
    this.triggerName = settings.triggerName;
    this.applySettings(settings, 'dropTarget');
    this.applyChange();
  }

  protected override applyChange(): void {
    if (isElement(this.dropTarget)) {
      this.dropTarget.isDropTarget = true;
    }
  }
}
