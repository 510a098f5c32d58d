import { ContainerContentRelations } from '../../core/element-json/enumerations';

/** Whether the container takes the gestures, and not what it shows. */
export function isContainerInCharge(relation: ContainerContentRelations | undefined): boolean {
  return (
    relation === ContainerContentRelations.ContainerExclusive ||
    relation === ContainerContentRelations.ContainerFocused
  );
}
