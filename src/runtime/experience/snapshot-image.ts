/*
 * Covers both ends of a snapshot's way to the screen. A trigger record passes the values of the
 * snapshot on to the scene's `createImageAsset`, and that action comes back for the configuration
 * of the image element. Both functions only build records; adding them is up to the scene.
 */
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import { EComparisonOperator } from '../../core/element-json/enumerations';
import type { ElementConfiguration, TriggerConfiguration } from '../../core/element-json/records';
import type { KorvelElement } from '../element/korvel-element';

export interface Size {
  width: number;
  height: number;
}

interface Box extends Size {
  x: number;
  y: number;
  orientation: number;
}

/** The trigger record by which a scene shows the snapshots that are taken in it. */
export function createSnapshotTrigger(scene: KorvelElement): TriggerConfiguration {
  // The keys under `parameters` have to match the parameter names declared on `createImageAsset`.
  return {
    trigger: 'SnapshotTaken',
    conditions: {
      leftOperand: `player://experience/${scene.configuration?.korvelId}/createAssetOnSnapshotTaken`,
      operator: EComparisonOperator.Equal,
      rightOperand: 'true',
    },
    actions: [
      {
        name: 'createImageAsset',
        target: scene.korvelId,
        delay: 0,
        parameters: {
          uri: 'player://trigger/snapshotUri',
          width: 'player://trigger/snapshotWidth',
          height: 'player://trigger/snapshotHeight',
          x: 'player://trigger/snapshotX',
          y: 'player://trigger/snapshotY',
          orientation: 'player://trigger/snapshotOrientation',
          element: 'player://trigger/originalSource',
        },
      },
    ],
  };
}

/** The image keeps its proportions, and takes half of the screen's width and height at most. */
export function describeSnapshotImage(
  sceneName: string,
  uri: string,
  box: Box,
  screen: Size,
): ElementConfiguration {
  // A box of 1600 by 1200 on a screen of 1920 by 1080 first becomes 960 by 720, then 720 by 540.
  let { width, height } = box;
  if (width > screen.width / 2) {
    height = (height * screen.width) / 2 / width;
    width = screen.width / 2;
  }
  // Has to test the height as already reduced above, or the image could shrink twice.
  if (height > screen.height / 2) {
    width = (width * screen.height) / 2 / height;
    height = screen.height / 2;
  }
  // The reduced size comes after `...box` so that it replaces the original one.
  return {
    korvelId: IdentifiableService.generateIdentifier(),
    name: `${sceneName} snapshot`,
    type: 'Image',
    properties: { source: uri, fillBehavior: 'Fit', showExportButton: true },
    container: { ...box, width, height, showCloseButton: true },
  };
}
