import {
  type ComponentRef,
  Directive,
  type DoCheck,
  EnvironmentInjector,
  Input,
  ViewContainerRef,
  inject,
} from '@angular/core';
import { ContainerContentRelations } from '../../core/element-json/enumerations';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { ComponentRegistry } from './component-registry';
import { ContentMaskComponent } from './content-mask-component';

/** Draws an element's own view, with a mask over it while its container alone takes the gestures. */
@Directive({ selector: '[elementContent]' })
export class ElementContentDirective implements DoCheck {
  readonly #place = inject(ViewContainerRef);
  /** Views know each other through their models, so no service is searched for in the views around. */
  readonly #injector = inject(EnvironmentInjector);
  #element!: KorvelElement;
  #mask: ComponentRef<ContentMaskComponent> | undefined;

  @Input({ required: true })
  set elementContent(element: KorvelElement) {
    this.#element = element;
    this.#mask = undefined;
    this.#place.clear();
    const view = ComponentRegistry.resolveComponent(element.constructor);
    if (view) {
      this.#place.createComponent(view, { injector: this.#injector }).instance.element = element;
    }
  }

  ngDoCheck(): void {
    const { container } = this.#element;
    if (
      container?.containerContentRelation === ContainerContentRelations.ContainerExclusive &&
      container.isVisibleToInteractivity.resultingValue
    ) {
      this.#mask ??= this.#place.createComponent(ContentMaskComponent);
    } else {
      this.#mask?.destroy();
      this.#mask = undefined;
    }
  }
}
