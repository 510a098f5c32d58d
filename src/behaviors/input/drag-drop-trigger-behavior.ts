/*
 * Turns drag settings into DropTargetTrigger objects, which mark the elements they name as drop
 * targets, and declares the triggers that a drag raises. Setup creates one object per setting and
 * hands it the binding context; settings that arrive afterwards are taken only if there were none
 * at setup. The raise methods have empty bodies, since their decorators do the work.
 */
import { Computor } from '../../core/declaration/computor';
import { InternalProperty } from '../../core/declaration/property';
import { EPropagationMode } from '../../core/declaration/tree-event';
import { Trigger } from '../../core/declaration/trigger';
import type { DropTargetTriggerConfiguration } from '../../core/element-json/records';
import type { ElementContainer } from '../../runtime/element/element-container';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { DropTargetTrigger } from './drop-target-trigger';
import {
  ParameterList,
  type PointerArguments,
  pointerParameters,
} from '../shared/pointer-parameters';

/**
 * The order must match DropParameters, because arguments get their names by position.
 */
export type DropArguments = [dropTarget: KorvelElement, ...PointerArguments];

const DropParameters = ParameterList([
  {
    name: 'dropTarget',
    displayName: 'Drop target',
    description: 'Indicates drop target',
    type: KorvelElement,
  },
  ...pointerParameters,
]);

/**
 * Merges with the class below to give `this.bindingContext` a type; the container that takes on
 * this behavior supplies the value.
 */
export interface DragDropTriggerBehavior extends Pick<ElementContainer, 'bindingContext'> {}

/** A container that raises triggers when it is dragged over other elements, or dropped on them. */
export class DragDropTriggerBehavior {
  static readonly className = 'DragDropTriggerBehavior';

  @InternalProperty() dropTargetTriggersConfiguration?: DropTargetTriggerConfiguration[] | null;
  dropTargetTriggers: DropTargetTrigger[] = [];
  /** Whether the element has a trigger record for any of the four triggers. */
  @InternalProperty() hasDragAndDropTrigger?: boolean;
  /** Whether there were no settings when the triggers were set up, so that later ones count. */
  areDropSettingsAwaited = false;

  initializeDropTargetTriggers(): void {
    // Only null or undefined counts as no settings. An empty array is truthy, so a list assigned
    // after it is ignored.
    this.areDropSettingsAwaited = !this.dropTargetTriggersConfiguration;
    this.createMissingDropTargetTriggers();
  }

  /**
   * Clearing the flag keeps settings that change after disposal from creating triggers again.
   * `splice(0)` empties the list and returns what it held, so a second call finds nothing to
   * dispose.
   */
  disposeDropTargetTriggers(): void {
    this.areDropSettingsAwaited = false;
    for (const trigger of this.dropTargetTriggers.splice(0)) {
      trigger.dispose();
    }
  }

  /**
   * Looks at the name alone, whether or not the target has been found.
   */
  hasDropTrigger(): boolean {
    return this.dropTargetTriggers.some(({ triggerName }) => triggerName === 'DroppedOver');
  }

  /**
   * Runs when the settings change. The flag stays set after the first late list, so further lists
   * can still add triggers, but a setting that is gone from the list keeps its trigger.
   */
  @Computor({ inputs: ['dropTargetTriggersConfiguration'] })
  createLateDropTargetTriggers(): void {
    if (this.areDropSettingsAwaited) {
      this.createMissingDropTargetTriggers();
    }
  }

  createMissingDropTargetTriggers(): void {
    for (const settings of this.dropTargetTriggersConfiguration ?? []) {
      // Compares by the setting's identifier, so a repeated call or a second setting 50 adds
      // nothing, even if its target differs.
      if (!this.dropTargetTriggers.some(({ settingId }) => settingId === settings.korvelId)) {
        this.dropTargetTriggers.push(new DropTargetTrigger(settings.korvelId, settings));
      }
    }
    // New triggers need the current context here, as the computor below runs only when the context
    // changes.
    this.propagateBindingContextToDropTargetTriggers();
  }

  @Computor({ inputs: ['bindingContext'] })
  propagateBindingContextToDropTargetTriggers(): void {
    for (const trigger of this.dropTargetTriggers) {
      trigger.setInheritedBindingContext(this.bindingContext);
    }
  }

  @Trigger({
    name: 'DragStarted',
    displayName: 'Drag is initiated',
    description: 'Raised when a drag is initiated with the item.',
  })
  @ParameterList(pointerParameters)
  raiseDragStarted(..._pointer: PointerArguments): void {}

  @Trigger({
    name: 'DragEnter',
    displayName: 'Is dragged over',
    description:
      'Raised when the finger/pen dragging the item passes over and inside the target’s edge.',
  })
  @DropParameters
  raiseDragEntered(..._drop: DropArguments): void {}

  @Trigger({
    name: 'DragLeave',
    displayName: 'Is dragged away from',
    description:
      'Raised when the finger/pen dragging the item passes over and outside the target’s edge.',
  })
  @DropParameters
  raiseDragLeft(..._drop: DropArguments): void {}

  /**
   * A drop that the element itself uses is not heard by its parents; one whose conditions fail
   * there, or that has no listener there, climbs on.
   */
  @Trigger({
    name: 'DroppedOver',
    displayName: 'Is dropped on',
    description:
      'Raised when the finger/pen dragging the item is positioned anywhere over the target and then releases the item.',
    propagationMode: EPropagationMode.UsedOrOnce,
  })
  @DropParameters
  raiseDroppedOver(..._drop: DropArguments): void {}
}
