import { ServiceRegistry } from '../../core/declaration/service-registry';
import type { KorvelElement } from './korvel-element';

/** Takes the pictures for the elements' action; registered under the name "SnapshotService". */
export interface ElementSnapshotService {
  takeSnapshot(element: KorvelElement): void | Promise<void>;
  saveSnapshotAndRaiseTrigger(element: KorvelElement, picture: string): Promise<void>;
}

export function findSnapshotService(): ElementSnapshotService | undefined {
  return ServiceRegistry.getService('SnapshotService') as ElementSnapshotService | undefined;
}
