import { VexaCommunicationService } from '../../cloud/vexa-communication-service';
import type { AccountInfo, ZorvanetCredentialsResult } from '../../core/cloud/cloud-records';
import { PlayerAPIService } from '../../core/cloud/endpoints/player-api-service';
import { limitRefreshDelay } from '../../core/cloud/refresh-delay';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import type { ElementConfiguration } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { ESettingName } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import { isPlainRecord } from '../../core/utils/is-plain-record';
import { KorvelElement } from '../../runtime/element/korvel-element';
import {
  describeSystem,
  getApplicationLabel,
  isWebpage,
  unknownDeviceName,
} from '../shared/player-facts';
import { openRelaySocket, type RelaySocket } from './relay-socket';

/** Milliseconds; also after a failure. */
const defaultRefreshDelay = 60_000;

const fact = (displayName: string) =>
  Property({ displayName, type: String, defaultValue: '', readOnly: true });
const text = (name: string, displayName: string) =>
  Parameter({ name, displayName, description: displayName, type: String });

/** Receives the messages that are sent to this player through the relay. */
@Asset({ name: 'Zorvane', behaviors: [] })
export class ZorvaneClient extends KorvelElement {
  static override readonly className: string = 'ZorvaneClient';

  @fact('Player ID') playerId!: string;
  @fact('Device Name') deviceName!: string;
  @fact('Player Tags (string)') tagsAsText!: string;
  @fact('Experience Name') experienceName!: string;
  @fact('Experience ID') experienceId!: string;

  @Property({
    displayName: 'Player Tags',
    type: Array,
    itemType: String,
    defaultValue: () => [],
    readOnly: true,
  })
  tags!: string[];

  @Property({ displayName: 'Is Connected', type: Boolean, defaultValue: false, readOnly: true })
  isConnected!: boolean;

  /** None after the disposal. */
  #socket: RelaySocket | undefined;
  #refreshTimer: ReturnType<typeof setTimeout> | undefined;
  /** Both are only passed on, and never logged. */
  #credentialKeys: unknown;
  #encryptedEmail: string | undefined;

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    const address = PlayerAPIService.getZorvanetUrl(EnvironmentService.environment);
    this.#socket = openRelaySocket(address, {
      registeredDevice: () => {
        if (!this.isConnected) {
          this.isConnected = true;
          this.connected();
        }
      },
      pingKorvel: () => this.#socket?.emit('pongKorvel', ''),
      getInfo: () => void this.#sendDeviceInfo(),
      sendMessage: (payload) => {
        this.#receive(payload);
      },
      disconnect: () => {
        this.#lose();
      },
    });
  }

  @Trigger({
    name: 'connected',
    displayName: 'Zorvane service is found',
    description: 'Raised when the Korvel Zorvane service is found.',
  })
  connected(): void {}

  @Trigger({
    name: 'disconnected',
    displayName: 'Zorvane service is lost',
    description: 'Raised when the Korvel Zorvane service is lost.',
  })
  disconnected(): void {}

  @Trigger({
    name: 'messageReceived',
    displayName: 'Message is received',
    description:
      'Raised when a message is received. Use the optional "Message filter" parameter to specify particular message content.',
  })
  messageReceived(
    @text('message', 'message') _message: unknown,
    @text('parameter1', 'Parameter 1') _parameter1: unknown,
    @text('parameter2', 'Parameter 2') _parameter2: unknown,
    @text('parameter3', 'Parameter 3') _parameter3: unknown,
  ): void {}

  override dispose(): void {
    this.#socket?.close();
    this.#socket = this.#credentialKeys = this.#encryptedEmail = undefined;
    clearTimeout(this.#refreshTimer);
    this.#lose();
    super.dispose();
  }

  #lose(): void {
    this.isConnected = false;
    this.disconnected();
  }

  #receive(payload: unknown): void {
    const message = parseRecord(payload);
    if (message) {
      const { msg, p1, p2, p3 } = message;
      this.messageReceived(msg, p1 ?? '', p2 ?? '', p3 ?? '');
    }
  }

  /** Without credentials the relay is told nothing, and the next refresh tries again. */
  async #sendDeviceInfo(): Promise<void> {
    const facts = await lookUpFacts().catch((failure: unknown) => {
      LoggerService.error('player', 'Fail to prepare the device information.', failure);
    });
    if (!this.#socket) {
      return;
    }
    const answer = facts?.credentials?.ok ? facts.credentials : undefined;
    this.#credentialKeys = answer?.credentials ?? this.#credentialKeys;
    this.#encryptedEmail = answer?.email ?? this.#encryptedEmail;
    clearTimeout(this.#refreshTimer);
    this.#refreshTimer = setTimeout(
      () => {
        this.#credentialKeys = undefined;
        void this.#sendDeviceInfo();
      },
      limitRefreshDelay(answer?.expirationDelay ?? defaultRefreshDelay),
    );
    if (facts) {
      this.#showFacts(facts);
      if (this.#credentialKeys) {
        this.#socket.emit('getInfoResponse', this.#describeDevice(facts));
      }
    }
  }

  #showFacts({ account, deviceName = '', tags }: Facts): void {
    const { experienceName, experienceId } = ExperienceService.getInstance();
    this.playerId = account?.playerId ?? '';
    this.deviceName = isWebpage() ? unknownDeviceName : deviceName;
    this.experienceName = experienceName ?? '';
    this.experienceId = experienceId ?? '';
    if (Array.isArray(tags)) {
      this.tags = tags;
      this.tagsAsText = tags.join(',');
    }
  }

  #describeDevice({ account, deviceName }: Facts) {
    const device = SystemInfoService.getInstance();
    return {
      ...describeSystem(),
      applicationName: getApplicationLabel(),
      completeApplicationName: device.getApplicationName(),
      korvelVersion: device.getApplicationShortVersion(),
      korvelLicense: account?.licenseId,
      playerId: account?.playerId,
      deviceName,
      deviceNickName: this.deviceName,
      experienceName: this.experienceName,
      experienceId: this.experienceId,
      customerEmail: account?.userMail,
      encryptedCustomerEmail: this.#encryptedEmail,
      encryptedCredentialKeys: this.#credentialKeys,
      tags: this.tags,
    };
  }
}

interface Facts {
  account?: AccountInfo;
  deviceName?: string;
  tags?: string[];
  credentials?: ZorvanetCredentialsResult;
}

async function lookUpFacts(): Promise<Facts> {
  const isPlayer = EnvironmentService.applicationKind === 'player';
  return {
    account: await VexaCommunicationService.getAccountInfo(),
    deviceName: await SettingsService.getDeviceName(true),
    tags: isPlayer ? await SettingsService.getSettingValue(ESettingName.Tags) : undefined,
    credentials: await VexaCommunicationService.getCredentialsZorvanet(),
  };
}

function parseRecord(payload: unknown): Record<string, unknown> | undefined {
  try {
    const parsed: unknown = JSON.parse(String(payload));
    return isPlainRecord(parsed) ? parsed : undefined;
  } catch {
    return undefined;
  }
}
