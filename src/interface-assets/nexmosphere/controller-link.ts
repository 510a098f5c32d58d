/*
 * Keeps a serial port open for an owner and passes whole lines between the two. Opening a port
 * starts a check that repeats every second, tells the owner the state and opens the port again
 * when it is lost. Incoming chunks are joined and cut into lines before the owner gets them. Two
 * flags guard the waits in between: one says whether a connection is still wanted, the other
 * whether checks should go on, and both must be read again after an await. Port failures go to the
 * owner's log instead of rejecting.
 */
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { UsbSerialService } from '../../core/platform/usb-serial-service';

const adapters = { vid: 0x067b, pid: [0x2303, 0x23a3, 0x23b3, 0x23c3, 0x23d3, 0x23e3, 0x23f3] };
const portSettings = {
  ...adapters,
  driver: 'ProlificSerialDriver',
  baudRate: 115_200,
  dataBits: 8,
  stopBits: 1,
  parity: 0,
  dtr: false,
  rts: false,
  sleepOnPause: true,
};
const lineEnd = '\r\n';
/**
 * This and the next value are in milliseconds: a lost port is noticed within about a second, but
 * tried again at most once in three.
 */
const checkInterval = 1000;
const holdOff = 3000;
const mostAttempts = 11;
const unsupported = 'Nexmosphere is not supported';

/**
 * The link asks for the port and the wish to reconnect each time it needs them, so a change
 * applies from the next opening or check.
 */
export interface LinkOwner {
  port(): string;
  shouldReconnect(): boolean;
  setConnected(isConnected: boolean): void;
  receive(line: string): void;
  log(message: string): void;
}

/** Carries lines to and from a controller's serial port, and opens that again when it is lost. */
export class ControllerLink {
  readonly #owner: LinkOwner;
  #service = UsbSerialService.getInstance();
  #unfinishedLine = '';
  #attempts = 0;
  /**
   * Stays set while attempts to reconnect fail, so that the checks go on; only a disconnect or
   * dispose clears it.
   */
  #isWatching = false;
  #isChecking = false;
  /** Whether connecting was asked for last: an opening can be called off while it is under way. */
  #isWanted = false;
  #checkTimer: ReturnType<typeof setTimeout> | undefined;
  #holdOffTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(owner: LinkOwner) {
    this.#owner = owner;
  }

  async listPorts(): Promise<void> {
    if (!this.#service) {
      LoggerService.error('player', `${unsupported}: this platform has no serial ports.`);
      return;
    }
    this.#owner.log('Start Nexmosphere Interface Asset');
    try {
      const ports = await this.#service.list(hasSerialPlugin() ? adapters : undefined);
      this.#owner.log('Here the list of ports');
      this.#owner.log(String(ports));
    } catch {
      this.#owner.log('Cannot list ports');
    }
  }

  async connect(): Promise<void> {
    // The local name keeps the service within reach after dispose has cleared the field, so a late
    // opening can still be closed.
    const service = this.#service;
    const port = this.#owner.port();
    this.#isWanted = true;
    this.#owner.log(`Try to open Serial Port ${port}`);
    try {
      if (!service) throw new Error(unsupported);
      await service.open({ port, ...portSettings });
      // A disconnect or dispose during the opening had no open port to close, so it is closed
      // here. If connecting was asked for again meanwhile, the flag is set once more and the port
      // stays open.
      if (!this.#isWanted) {
        await service.close();
        return;
      }
    } catch (failure) {
      this.#logFailure(
        'Could not open the path port. Most likely it is already in use, has been removed, or is unavailable.',
        failure,
      );
      return;
    }
    this.#owner.log(`Port ${port} opened`);
    this.#attempts = 0;
    this.#isWatching = true;
    // When a check has led here through a reconnect, this call returns at once, and the outer
    // check plans the next one.
    void this.#check();
    try {
      await service.registerReadCallback(this.#read);
    } catch (failure) {
      this.#logFailure('Failed to register callback.', failure);
    }
  }

  async disconnect(): Promise<void> {
    this.#owner.log(`Try to close Serial Port ${this.#owner.port()}`);
    // This comes before the wait for the close, so that a check under way does not open the port
    // again.
    this.#stopWatching();
    try {
      await this.#service?.close();
      this.#owner.setConnected(false);
    } catch (failure) {
      this.#owner.log(`Failed to close the path port: ${toReason(failure)}`);
    }
  }

  async send(line: string): Promise<void> {
    try {
      if (!this.#service) throw new Error(unsupported);
      // The serial plugin gets the bare line; elsewhere the line end has to be added here.
      await this.#service.write(hasSerialPlugin() ? line : line + lineEnd);
      this.#owner.log(`Send X-Script command: ${line}`);
    } catch (failure) {
      this.#owner.log(`Failed to send X-Script command: ${toReason(failure)}`);
    }
  }

  dispose(): void {
    // Not every service closes its port when disposed, and one may be open before a check has said so.
    if (this.#isWatching) void this.disconnect();
    // This is needed even when nothing is watched yet, because it calls off an opening that is
    // still under way.
    this.#stopWatching();
    clearTimeout(this.#holdOffTimer);
    this.#service?.dispose()?.catch((failure: unknown) => {
      LoggerService.warn('player', 'Fail to release the serial port.', failure);
    });
    this.#service = undefined;
  }

  readonly #read = (chunk: string): void => {
    // The last piece has no line end yet and waits for the next chunk. "X001A[1" yields nothing;
    // when "]" and a line end follow, the owner receives "X001A[1]". A line end that is itself
    // split between two chunks is found in the same way.
    const lines = (this.#unfinishedLine + chunk).split(lineEnd);
    this.#unfinishedLine = lines.pop() ?? '';
    for (const line of lines) {
      this.#owner.receive(line);
    }
  };

  async #check(): Promise<void> {
    clearTimeout(this.#checkTimer);
    // One check at a time: a slow answer or a reconnect must not be overtaken by a second check
    // with a timer of its own.
    if (this.#isChecking) return;
    this.#isChecking = true;
    try {
      const isConnected = Boolean(await this.#service?.isConnected());
      // The port may have been closed on purpose during the wait, and the answer is then out of
      // date.
      if (!this.#isWatching) return;
      this.#owner.setConnected(isConnected);
      if (!isConnected) await this.#reconnect();
      if (this.#isWatching) this.#checkTimer = setTimeout(() => void this.#check(), checkInterval);
    } catch (failure) {
      LoggerService.warn('player', 'Fail to check the serial port.', failure);
    } finally {
      this.#isChecking = false;
    }
  }

  async #reconnect(): Promise<void> {
    const isHeldOff = this.#holdOffTimer !== undefined;
    if (this.#owner.shouldReconnect() && this.#attempts < mostAttempts && !isHeldOff) {
      // The hold-off runs from the start of an attempt, so checks in the next three seconds only
      // report the state. After eleven failures in a row no more attempts follow, until a
      // successful connect sets the count back.
      this.#holdOffTimer = setTimeout(() => (this.#holdOffTimer = undefined), holdOff);
      await this.connect();
      this.#attempts++;
    }
  }

  #stopWatching(): void {
    this.#isWanted = false;
    this.#isWatching = false;
    clearTimeout(this.#checkTimer);
  }

  #logFailure(message: string, failure: unknown): void {
    this.#owner.log(message);
    this.#owner.log(`Exception message: ${toReason(failure)}`);
  }
}

function hasSerialPlugin(): boolean {
  return EnvironmentService.traits.hasSerialPlugin;
}

function toReason(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure);
}
