export enum EGestureEvent {
  SingleTap = 'singletap',
  DoubleTap = 'doubletap',
  PointerDown = 'pointerdown',
  PointerUp = 'pointerup',
  SwipeLeft = 'swipeleft',
  SwipeRight = 'swiperight',
  SwipeUp = 'swipeup',
  SwipeDown = 'swipedown',
  Swipe = 'swipe',
  Pan = 'pan',
  PanStart = 'panstart',
  PanMove = 'panmove',
  PanEnd = 'panend',
  Rotate = 'rotate',
  RotateStart = 'rotatestart',
  RotateMove = 'rotatemove',
  RotateEnd = 'rotateend',
  PinchStart = 'pinchstart',
  PinchMove = 'pinchmove',
  PinchEnd = 'pinchend',
}

/** The triggers that gestures raise. */
export enum EGestureTrigger {
  Tapped = 'Tapped',
  DoubleTapped = 'DoubleTapped',
  GestureDetected = 'GestureDetected',
  DroppedOver = 'DroppedOver',
}

/** What "GestureDetected" tells of a swipe. */
export enum ESwipeDirection {
  DirectionW = 'DirectionW',
  DirectionE = 'DirectionE',
  DirectionS = 'DirectionS',
  DirectionN = 'DirectionN',
}

export type Gesture = 'singletap' | 'doubletap' | 'swipe' | 'pan' | 'pinch' | 'rotate';

/** What the fingers have done since a gesture began. */
export interface Movement {
  srcEvent: PointerEvent;
  /** The middle of the fingers, in the page. */
  center: { x: number; y: number };
  /** Page pixels. */
  deltaX: number;
  deltaY: number;
  /** Page pixels per millisecond, of the last moments. */
  velocityX: number;
  velocityY: number;
  scale: number;
  /** Degrees, clockwise. */
  rotation: number;
}

export interface GestureEvent extends Movement {
  type: string;
  /** The node on which the first finger came down. */
  firstTarget: Node;
  /** 0 for what is no tap. */
  tapCount: number;
  /** Keeps the event from the gesture managers further out. */
  stopPropagation(): void;
}

export type GestureListener = (event: GestureEvent) => void;
