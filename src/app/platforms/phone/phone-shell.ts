/** The phone shell's plug-in for the application as a whole. */
export interface ApplicationPlugin {
  addListener(event: 'backButton', listener: () => void): void;
  removeAllListeners(): void;
  minimizeApp(): Promise<void>;
  exitApp(): Promise<void>;
}

export interface StatusBarPlugin {
  show(): void;
  hide(): void;
}

/** The plug-ins of the phone shell that screens use. Its adapters install them; elsewhere they are absent. */
export class PhoneShell {
  static application: ApplicationPlugin | undefined;
  static statusBar: StatusBarPlugin | undefined;
}
