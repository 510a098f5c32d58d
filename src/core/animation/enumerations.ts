/** The curve that a value follows on its way. */
export enum ETweeningTypes {
  Linear = 'eLinear',
  EaseInOut = 'eEaseInOut',
  EaseIn = 'eEaseIn',
  EaseOut = 'eEaseOut',
  Bounce = 'eBounce',
}

export enum ERepeatBehavior {
  /** Repetitions run forth and back. */
  AutoReverse = 'eAutoReverse',
  /** Repetitions restart from the start value. */
  SetStartValue = 'eSetStartValue',
}

/** How elements appear and disappear. */
export enum VisibilityAnimationType {
  Fade = 'Fade',
  Zoom = 'Zoom',
  FadeAndZoom = 'FadeAndZoom',
}
