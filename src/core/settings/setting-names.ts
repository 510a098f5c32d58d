/** The player's settings, by the names under which they are stored. */
export enum ESettingName {
  /** The device's display name. */
  Nickname = 'nickName',
  Tags = 'tags',
  Notes = 'notes',
  /** Whether usage records are sent; they are unless this is false. */
  DatapointProcessing = 'dataPointProcessing',
  /** Whether the player starts with the desktop system. */
  AutomaticLaunch = 'autoStartPlayer',
  /** What the player shows at start. */
  LaunchPreference = 'autoLaunch',
  ExitPreference = 'exitExperienceBehavior',
  RestartAfterCrash = 'playerRestartAfterCrash',
  /** Whether text entry shows the on-screen keyboard. */
  Keyboard = 'keyboard',
  /** Whether the player spans all displays. */
  ExtendedDisplay = 'extendedDisplay',
  /** The display of a player that does not span all of them. */
  OwnerScreen = 'ownerScreen',
  ShowLogs = 'showLogs',
  /** Whether the agent may take screenshots on Android. */
  UseCastToTakeScreenshot = 'useCastToTakeScreenshot',
  KioskMode = 'playerKioskMode',
}

export enum ELaunchPreference {
  /** The list of experiences. */
  Panel = 'panel',
  /** The last opened experience. */
  LastXP = 'xp',
}

/** What leaving an experience does. */
export enum EExitPreference {
  Panel = 'exitXP',
  Close = 'exitPlayer',
}

/** Where a setting was changed last. */
export enum ESettingOrigin {
  Player = 'player',
  Server = 'server',
}

export interface SettingValues {
  [ESettingName.Nickname]: string;
  [ESettingName.Tags]: string[];
  [ESettingName.Notes]: string;
  [ESettingName.DatapointProcessing]: boolean;
  [ESettingName.AutomaticLaunch]: boolean;
  [ESettingName.LaunchPreference]: ELaunchPreference;
  [ESettingName.ExitPreference]: EExitPreference;
  [ESettingName.RestartAfterCrash]: boolean;
  [ESettingName.Keyboard]: boolean;
  [ESettingName.ExtendedDisplay]: boolean;
  [ESettingName.OwnerScreen]: number;
  [ESettingName.ShowLogs]: boolean;
  [ESettingName.UseCastToTakeScreenshot]: boolean;
  [ESettingName.KioskMode]: boolean;
}
