/** The named messages between the page and the desktop shell that shows it. */
export interface DesktopShellChannel {
  send(name: string, ...values: unknown[]): void;
  on(name: string, listener: (event: unknown, ...values: unknown[]) => void): void;
  removeListener(name: string, listener: (event: unknown, ...values: unknown[]) => void): void;
}

export class DesktopShell {
  /** Installed by the start-up on the desktop shell, absent on every other platform. */
  static channel: DesktopShellChannel | undefined;
}
