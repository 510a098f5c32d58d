/*
 * Keeps the isContentInteractive flag of a view in step with the relation between container and
 * content of its element. The flag is set once after the view is made and again at each change,
 * until the directive is destroyed.
 */
import {
  type AfterViewInit,
  ChangeDetectorRef,
  Directive,
  Input,
  type OnDestroy,
  inject,
} from '@angular/core';
import type { ContainerContentRelations } from '../../core/element-json/enumerations';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { Subscriptions } from '../base/subscriptions';
import { isContainerInCharge } from './container-in-charge';

/** Tells a view whether its content may take gestures. */
@Directive({ selector: '[interactive-component]' })
export class InteractiveComponentDirective implements AfterViewInit, OnDestroy {
  @Input({ required: true }) element!: KorvelElement;
  @Input({ required: true }) component!: { isContentInteractive: boolean };

  readonly #changeDetector = inject(ChangeDetectorRef);
  readonly #subscriptions = new Subscriptions();

  /**
   * The watch reports later changes, so the present relation is applied by hand. Without a
   * container the flag stays as the component has set it.
   */
  ngAfterViewInit(): void {
    const { container } = this.element;
    if (container) {
      const update = () => this.updateInteractiveStatus(container.containerContentRelation);
      this.#subscriptions.watch(container, 'containerContentRelation', update);
      update();
    }
  }

  ngOnDestroy(): void {
    this.#subscriptions.end();
  }

  updateInteractiveStatus(relation: ContainerContentRelations | undefined): void {
    // ContainerExclusive and ContainerFocused give false; any other relation, also undefined,
    // gives true.
    this.component.isContentInteractive = !isContainerInCharge(relation);
    this.#changeDetector.detectChanges();
  }
}
