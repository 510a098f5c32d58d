// In pixels of the experience.
export const KEYBOARD_HEIGHT = 285;
export const ALPHANUMERIC_WIDTH = 850;
export const NUMPAD_WIDTH = 230;
export const DUALKEYBOARD_WIDTH = 1080;
