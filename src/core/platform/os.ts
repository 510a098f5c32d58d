/** The operating systems that the player tells apart; a device may report another name. */
export enum OS {
  Android = 'Android',
  IOS = 'iOS',
  Mac = 'macOS',
  Windows = 'Windows',
  Unknown = 'Unknown',
  BrightSign = 'BrightSign',
  Tizen = 'Tizen',
  Linux = 'Linux',
}
