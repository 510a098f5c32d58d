/*
 * Presents a serial controller to an experience as an asset with properties, actions and triggers.
 * The link does the work on the port and calls back into the asset for its settings, its
 * connection state, its log and each received line. Commands are checked for validity in both
 * directions: an invalid one is logged, but neither sent nor raised as a trigger. Starting the
 * asset only lists the ports; opening one takes an action.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import type { ElementConfiguration } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { OS } from '../../core/platform/os';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { XScriptCommand } from '../../runtime/interface-assets/x-script-command';
import { ControllerLink } from './controller-link';

/**
 * It is the default of the property and also the sign that no path was chosen, so both uses must
 * keep the same value.
 */
const defaultPortPath = '/usb/001';
const logLines = 20;
/**
 * Shared by the three setters below, each of which adds the type of its own value.
 */
const newValue = { name: 'value', displayName: 'Value', description: 'The value.' };

/**
 * Describes one text parameter. The result goes to the decorator, and for sent commands its
 * default also serves as the default of the argument.
 */
function part(name: string, displayName: string, defaultValue?: string, description?: string) {
  return { name, displayName, type: String, defaultValue, description };
}

/**
 * These defaults are used twice, in the declared parameters and in the signature of the action, so
 * that a call without arguments sends what the declaration promises.
 */
const sentParts = {
  type: part(
    'type',
    'TYPE',
    'X',
    'type of command: X = X-Talk command, G = Generic control command, S = System command, D = Diagnostic command',
  ),
  address: part(
    'address',
    'ADDRESS',
    '002',
    'channel address to which the command is send: value between 0-999',
  ),
  format: part(
    'format',
    'FORMAT',
    'S',
    'format of the command: A = short command (number between 0-65535), B = long command (string of 0-30 characters), S = setting command (custom format for each setting)',
  ),
  command: part('command', 'COMMAND', '', 'the command to send'),
  line: part('command', 'XScriptCommand', '', 'Full line X-Script command to send via serial port'),
};

/** A controller of sensors and lights on a serial port, which speaks X-Script. */
@Asset({ name: 'Nexmosphere', behaviors: [] })
export class Nexmosphere extends KorvelElement {
  static override readonly className: string = 'Nexmosphere';

  /**
   * Counts only on Windows, and only while the path for the other platforms still has its default.
   */
  @Property({
    displayName: 'Serial Port Name (Windows)',
    description: 'Serial Port Name (ex: COM1).',
    type: String,
    defaultValue: 'COM1',
  })
  portName!: string;

  @Property({
    displayName: 'Serial Port Path (Android, BrightSign)',
    description: 'Serial Port Path (ex: /usb/001, 2).',
    type: String,
    defaultValue: defaultPortPath,
  })
  portNameOtherPlatforms!: string;

  /**
   * Read whenever a check finds the port lost, so switching it off stops further attempts without
   * closing an open port.
   */
  @Property({
    displayName: 'Auto reconnect',
    description:
      'Auto reconnect option. When set to true Interface Asset will periodically attempt to reconnect to the Nexmosphere device.',
    type: Boolean,
    defaultValue: true,
  })
  autoReconnect!: boolean;

  /**
   * Set by the link from its checks and after a close. It can therefore lag behind the real state
   * by about a second, also just after opening.
   */
  @Property({
    displayName: 'Is Connected',
    description:
      'Indicates the status of the connection between the Nexmosphere device and the Interface Asset.',
    type: Boolean,
    defaultValue: false,
    readOnly: true,
  })
  isConnected!: boolean;

  /**
   * One text with a line for each entry, the newest last, each starting with its time in ISO
   * format.
   */
  @Property({
    displayName: 'Activity log',
    description: 'Event Log of the Nexmosphere/Interface Asset activity.',
    type: String,
    defaultValue: '',
    readOnly: true,
  })
  outputLog!: string;

  /**
   * Each callback reads the element at the moment of the call, so the link can be created here,
   * before initialize has run, and still sees later changes to the properties.
   */
  readonly #link = new ControllerLink({
    port: () => this.#port,
    shouldReconnect: () => this.autoReconnect,
    setConnected: (isConnected) => (this.isConnected = isConnected),
    receive: (line) => this.#receive(line),
    log: (message) => this.#log(message),
  });

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    // Nothing waits for the listing, which catches and logs a failure itself.
    void this.#link.listPorts();
  }

  /**
   * Carries the whole line first and then its parts. A part that the line lacks is an empty text:
   * "XR[ping]" gives the type "XR", no address, no format and the command "ping".
   */
  @Trigger({
    name: 'XScriptCommand',
    displayName: 'X-Script command received',
    description: 'Raised when a X-Script command is received.',
  })
  raiseXScriptCommand(
    @Parameter(part('fullLine', 'X-Script command (full line)')) _fullLine: string,
    @Parameter(part('tYPE', 'TYPE')) _type: string,
    @Parameter(part('aDDRESS', 'ADDRESS')) _address: string,
    @Parameter(part('fORMAT', 'FORMAT')) _format: string,
    @Parameter(part('cOMMAND', 'COMMAND')) _command: string,
  ): void {}

  /**
   * The new name is used at the next opening; a port that is open stays as it is.
   */
  @Action({ displayName: 'Set port name' })
  setPortName(@Parameter({ ...newValue, type: String }) value: string): void {
    this.portName = value;
  }

  @Action({ displayName: 'Set port name other platforms' })
  setPortNameOtherPlatforms(@Parameter({ ...newValue, type: String }) value: string): void {
    this.portNameOtherPlatforms = value;
  }

  @Action({ displayName: 'Set auto reconnect' })
  setAutoReconnect(@Parameter({ ...newValue, type: Boolean }) value: boolean): void {
    this.autoReconnect = value;
  }

  /**
   * The promise also resolves when the port cannot be opened, so success shows in the connection
   * state and the log.
   */
  @Action({
    displayName: 'Connect the Nexmosphere device',
    description:
      'Try to establish a connection to the Nexmosphere device (by opening the serial port).',
  })
  openSerialPort(): Promise<void> {
    return this.#link.connect();
  }

  @Action({
    displayName: 'Disconnect the Nexmosphere device',
    description: 'Close the connection to the Nexmosphere device (Close Serial Port).',
  })
  closeSerialPort(): Promise<void> {
    return this.#link.disconnect();
  }

  @Action({
    displayName: 'Send X-Script command line',
    description: 'Send a full line X-Script command',
  })
  async sendXScriptCommandFullLine(@Parameter(sentParts.line) line = ''): Promise<void> {
    // The check sits here because both send actions pass through this method. An invalid line ends
    // in the log, and the promise still resolves.
    if (new XScriptCommand(line).isValid) {
      await this.#link.send(line);
    } else {
      this.#log(`Failed to send X-Script command: ${line} is not valid!`);
    }
  }

  @Action({
    displayName: 'Send X-Script command',
    description: 'Send X-Script command structure for a command',
  })
  sendXScriptCommand(
    @Parameter(sentParts.type) type = sentParts.type.defaultValue,
    @Parameter(sentParts.address) address = sentParts.address.defaultValue,
    @Parameter(sentParts.format) format = sentParts.format.defaultValue,
    @Parameter(sentParts.command) command = sentParts.command.defaultValue,
  ): Promise<void> {
    // The parts G, 123, B and hello make "G123B[hello]". Without arguments the line is "X002S[]",
    // and a null command also leaves the brackets empty.
    return this.sendXScriptCommandFullLine(`${type}${address}${format}[${command ?? ''}]`);
  }

  override dispose(): void {
    // The link goes first, because closing its port still reads the port name and writes to the
    // log of this element.
    this.#link.dispose();
    super.dispose();
  }

  /** The default path names no port on Windows. */
  get #port(): string {
    const { traits, os } = EnvironmentService;
    // An untouched path on Windows gives the port name, such as COM1. A path set to USB0 is used
    // there as it stands, and other systems take the path in every case.
    const isWindowsBuild = traits.hasBuildPerSystem && os === OS.Windows;
    return isWindowsBuild && this.portNameOtherPlatforms === defaultPortPath
      ? this.portName
      : this.portNameOtherPlatforms;
  }

  #receive(line: string): void {
    const { isValid, type, address, format, command } = new XScriptCommand(line);
    if (isValid) {
      // Logged before the trigger is raised, so whatever reacts to the trigger already finds the
      // line in the log.
      this.#log(`Received X-Script command: ${line}`);
      this.raiseXScriptCommand(line, type, address, format, command);
    } else {
      this.#log(`Received an invalid X-Script command: ${line}`);
    }
  }

  #log(message: string): void {
    // The whole text is split again, so the limit counts lines and not messages: one that contains
    // a line break takes up two of the twenty. The oldest lines fall away first.
    const lines = `${this.outputLog}\n${new Date().toISOString()} -> ${message}`.split('\n');
    this.outputLog = lines.slice(-logLines).join('\n');
  }
}
