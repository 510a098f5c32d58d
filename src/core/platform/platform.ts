/** What the player runs in. */
export enum Platform {
  Android = 'android',
  IOS = 'ios',
  Tizen = 'tizen',
  BrightSign = 'brightsign',
  /** The desktop shell. */
  Desktop = 'electron',
  Web = 'web',
}
