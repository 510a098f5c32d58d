/** The shadow of buttons that have one. */
export const BUTTON_BOX_SHADOW = '1px 1px 10px 2px rgba(0, 0, 0, 0.4)';

/** The background of buttons that are not flat. */
export const BUTTON_BUMPY =
  'linear-gradient(to bottom, rgba(0, 0, 0, 0.1) 0%, rgba(0, 0, 0, 0.5) 100%)';

/** What a flag means as the value of the custom style property of that name. */
export function toFlagText(name: string, flag: boolean): string {
  if (name.includes('-shadow')) {
    return flag ? BUTTON_BOX_SHADOW : 'none';
  }
  if (name.includes('-flat')) {
    return flag ? 'none' : BUTTON_BUMPY;
  }
  return String(flag);
}
