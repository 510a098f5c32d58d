/** The shadow of buttons that have one. */
export const BUTTON_BOX_SHADOW = '1px 1px 10px 2px rgba(0, 0, 0, 0.4)';

/** The background of buttons that are not flat. */
export const BUTTON_BUMPY =
  'linear-gradient(to bottom, rgba(0, 0, 0, 0.1) 0%, rgba(0, 0, 0, 0.5) 100%)';
