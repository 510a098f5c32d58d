/** A device that needs no help to stay awake. */
export class CommonDeviceService {
  async keepAwake(): Promise<void> {}

  async allowSleep(): Promise<void> {}
}

export class DeviceService {
  /** Installed by the start-up. */
  static instance: CommonDeviceService | undefined;

  static getInstance(): CommonDeviceService {
    DeviceService.instance ??= new CommonDeviceService();
    return DeviceService.instance;
  }
}
