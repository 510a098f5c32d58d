/** The phone shell's plug-in for the application as a whole. */
interface ApplicationPlugin {
  addListener(event: 'backButton', listener: () => void): void;
  removeAllListeners(): void;
  exitApp(): Promise<void>;
}

/** The plug-ins of the phone shell that screens use. Its adapters install them; elsewhere they are absent. */
export class PhoneShell {
  static application: ApplicationPlugin | undefined;
  static statusBar: { hide(): void } | undefined;
}
