export interface Screenshot {
  /** A data address. */
  base64?: string;
  /** The number of its characters. */
  length?: number;
}

/** A platform that can't capture its screen. The quality is between 1 and 100. */
export class CommonScreenshotService {
  /** Whether a picture may be taken without asking anybody, on this model too. */
  async canCaptureUnattended(): Promise<boolean> {
    return true;
  }

  /** Gives the path of the file. */
  saveScreenshot(_name?: string, _quality?: number, _format?: string): Promise<string> {
    throw new Error('Method not implemented.');
  }

  /** Some platforms take the width of the picture in place of its format. */
  getScreenshotAsBase64(
    _name?: string,
    _quality?: number,
    _format?: string | number,
  ): Promise<Screenshot> {
    throw new Error('Method not implemented.');
  }
}

export class ScreenshotService {
  /** Installed by the start-up. */
  static instance: CommonScreenshotService | undefined;

  static getInstance(): CommonScreenshotService {
    ScreenshotService.instance ??= new CommonScreenshotService();
    return ScreenshotService.instance;
  }
}
