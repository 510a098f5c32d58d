/*
 * Keeps a static map from model classes to view classes, filled by a decorator as each view class
 * is defined.
 */
import type { Type } from '@angular/core';
import type { Class } from '../../core/declaration/metadata-store';
import type { KorvelElement } from '../../runtime/element/korvel-element';

export type ViewClass = Type<{ element: KorvelElement | null | undefined }>;

/** Which view draws which model class. It fills as the modules of the views load. */
export class ComponentRegistry {
  private static readonly modelToComponent = new Map<unknown, ViewClass>();

  static register(component: ViewClass, model: Class): void {
    this.modelToComponent.set(model, component);
  }

  static resolveComponent(model: unknown): ViewClass | undefined {
    // Matches the exact class: a subclass without a registration of its own gives undefined, not
    // its parent's view.
    return this.modelToComponent.get(model);
  }
}

export function RegisterComponent({ model }: { model: Class }): (component: ViewClass) => void {
  return (component) => {
    ComponentRegistry.register(component, model);
  };
}
