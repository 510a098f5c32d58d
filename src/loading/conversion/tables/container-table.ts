/*
 * Supplies the names that the other types fall back on, which is why `index.ts` puts this table
 * first in its list. Moving, turning and sizing sit in a behavior table of their own, nested in
 * the container's `behaviors`; showing, hiding and opacity stand in the container itself. A type
 * may give the same stored action another meaning: `Scene` turns `show` into `showAsset`, and
 * `Experience` turns `animatedMoveTo` into `translateKeyboardTo`.
 */
import type { PTADictionaryDeclaration } from '../../../core/dictionaries/pta-dictionary';
import { animationCommonParams } from './animation-common-params';

/**
 * Not exported, so it is reached only through `containerTable`. Entries without a `name` rename
 * parameters only: `rotateBy` turns `dAngle` into `orientation`, the same name that the stored
 * property `heading` gets. The To and By forms of an action share their parameter names, so the
 * action's name alone tells them apart.
 */
const TransformBehaviorPTADictionary: PTADictionaryDeclaration = {
  type: 'behavior',
  actions: {
    moveRotateResize: {
      name: 'translateRotateResizeTo',
      parameters: {
        dX: 'x',
        dY: 'y',
        dAngle: 'orientation',
        dWidth: 'width',
        dHeight: 'height',
        ...animationCommonParams,
      },
    },
    animatedMoveTo: {
      name: 'translateTo',
      parameters: { dX: 'x', dY: 'y', ...animationCommonParams },
    },
    animatedMoveBy: {
      name: 'translateBy',
      parameters: { dX: 'x', dY: 'y', ...animationCommonParams },
    },
    rotateBy: { parameters: { dAngle: 'orientation', ...animationCommonParams } },
    rotateTo: { parameters: { dAngle: 'orientation', ...animationCommonParams } },
    scaleBy: { parameters: { dScaleFactor: 'factor', ...animationCommonParams } },
    scaleTo: { parameters: { dScaleFactor: 'factor', ...animationCommonParams } },
    resize: {
      name: 'resizeTo',
      parameters: { dWidth: 'width', dHeight: 'height', ...animationCommonParams },
    },
  },
  properties: { heading: 'orientation' },
};

/** What every type falls back to: the names of the container that each element stands in. */
export const containerTable: PTADictionaryDeclaration = {
  type: 'container',
  actions: {
    setOpacity: { parameters: { dOpacity: 'opacity', ...animationCommonParams } },
    toggleIsHitTestVisible: { name: 'toggleVisibleToInteractivity' },
    enableHitTestVisible: { name: 'enableVisibleToInteractivity' },
    disableHitTestVisible: { name: 'disableVisibleToInteractivity' },
    showAtLocation: { parameters: { dX: 'x', dY: 'y', ...animationCommonParams } },
    toggleVisibility: { parameters: animationCommonParams },
    show: { parameters: animationCommonParams },
    hide: { parameters: animationCommonParams },
    changeEffect: { name: 'applyEffects', parameters: animationCommonParams },
  },
  properties: { isVisible: 'isShown', isHitTestVisible: 'isVisibleToInteractivity' },
  triggers: { Manipulated: 'ManipulationEnded' },
  behaviors: [TransformBehaviorPTADictionary],
};
