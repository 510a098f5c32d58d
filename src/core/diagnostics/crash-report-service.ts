/*
 * Passes errors, messages and details of device and user to a crash-report client that is handed
 * in from outside. The client is kept at module level and shared by the static methods. Setting it
 * starts the look-ups of device and user, which run on their own, and from then on an account
 * change repeats the one for the user.
 */
import { AccountSource } from '../cloud/account-source';
import { EnvironmentService } from '../environment/environment-service';
import { LoggerService } from '../logging/logger-service';
import { SystemInfoService } from '../platform/system-info-service';

export type CrashReportLevel = 'fatal' | 'error' | 'warning' | 'log' | 'info' | 'debug';

/** What the service needs of a crash-report client. */
export interface CrashReportClient {
  setTags(tags: Record<string, string | boolean>): void;
  setUser(user: { id: string; email?: string }): void;
  clearUser(): void;
  captureException(error: unknown, level: CrashReportLevel): void;
  captureMessage(text: string, level: CrashReportLevel): void;
}

let client: CrashReportClient | undefined;

/** Reports errors and messages, with what is known of device and account. Nothing happens without client. */
export class CrashReportService {
  /** Only the first client counts. */
  static initialize(given: CrashReportClient): void {
    // Going on would also add a second listener for account changes.
    if (client) {
      return;
    }
    // This has to come before the two updates, which return at once while there is no client.
    client = given;
    void this.updateDeviceInformations();
    void this.updateUserInformations();
    AccountSource.changes.add(() => void this.updateUserInformations());
  }

  static async updateUserInformations(): Promise<void> {
    if (!client) {
      return;
    }
    // The callers above drop the promise, so a failure that is not caught here would become an
    // unhandled rejection.
    try {
      // When nobody is signed in the account is null; the empty object then leaves `userId`
      // undefined, which leads to `clearUser`.
      const { userId, userMail } = (await AccountSource.getAccount()) ?? {};
      if (userId === undefined) {
        client.clearUser();
      } else {
        client.setUser({ id: userId, email: userMail });
      }
    } catch (failure) {
      LoggerService.error('diagnostic', 'Fail to find the user for crash reports', failure);
    }
  }

  static async updateDeviceInformations(): Promise<void> {
    if (!client) {
      return;
    }
    try {
      const systemInfo = SystemInfoService.getInstance();
      // The values are awaited one by one before `setTags` is called, so a single failing look-up
      // means that no tag is set at all.
      client.setTags({
        'device.id': await systemInfo.getDeviceId(),
        'device.name': await systemInfo.getDeviceName(),
        os: await systemInfo.getOS(),
        osVersion: await systemInfo.getOSVersion(),
        platform: await systemInfo.getPlatform(),
        env: EnvironmentService.getUrlParams().env,
        'app.type': EnvironmentService.applicationKind,
        isScrivelPlayMode: EnvironmentService.isScrivelPlayMode,
      });
    } catch (failure) {
      LoggerService.error('diagnostic', 'Fail to find the device for crash reports', failure);
    }
  }

  static clearUserInformations(): void {
    client?.clearUser();
  }

  /** The name by which other code knows `clearUserInformations` too. */
  static clearUserAndLicenseInformations(): void {
    this.clearUserInformations();
  }

  static notify(error: unknown, level: CrashReportLevel = 'error'): void {
    client?.captureException(error, level);
  }

  static sendMessage(text: string, level: CrashReportLevel = 'info'): void {
    client?.captureMessage(text, level);
  }
}

/** The name by which published plug-ins and other layers know the service too. */
export { CrashReportService as SentryService };
