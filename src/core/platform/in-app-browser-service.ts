/** What the service reads of the experience that opened a page. */
export interface BrowsingExperience {
  container?: object | null;
  currentScene?: { container?: object | null } | null;
}

/** Shows web pages in a window over the player. */
export class CommonInAppBrowserService {
  private experience: BrowsingExperience | undefined;

  open(experience: BrowsingExperience, _url: string, _options = ''): void {
    this.experience = experience;
  }

  close(): void {
    throw new Error('Method not implemented.');
  }

  /** Who works in the browser window is not inactive: called by the platforms meanwhile. */
  raiseActivityTriggers(): void {
    reportActivity(this.experience?.container);
    reportActivity(this.experience?.currentScene?.container);
  }
}

export class InAppBrowserService {
  /** Installed by the start-up. */
  static instance: CommonInAppBrowserService | undefined;

  static getInstance(): CommonInAppBrowserService {
    InAppBrowserService.instance ??= new CommonInAppBrowserService();
    return InAppBrowserService.instance;
  }
}

function reportActivity(container: { activityDetected?(type: string): void } | null = null): void {
  container?.activityDetected?.('user');
}
