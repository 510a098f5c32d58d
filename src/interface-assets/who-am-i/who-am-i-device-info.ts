import { VexaCommunicationService } from '../../cloud/vexa-communication-service';
import { Property } from '../../core/declaration/property';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { ESettingName } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import { ObservableRecord } from '../../runtime/interface-assets/observable-record';
import { getApplicationLabel, isWebpage, unknownDeviceName } from '../shared/player-facts';

function fact(displayName: string) {
  return { displayName, type: String, defaultValue: '', readOnly: true };
}

/** What the player knows of itself without asking the network. */
export class WhoAmIDeviceInfo extends ObservableRecord {
  static readonly className: string = 'WhoAmIDeviceInfo';

  @Property(fact('Device name')) deviceName!: string;
  @Property(fact('Display name')) displayName!: string;

  @Property({
    ...fact('Player Tags (collection)'),
    type: Array,
    itemType: String,
    defaultValue: [],
  })
  tags!: string[];

  @Property(fact('Player Tags (string)')) tagsAsText!: string;
  @Property(fact('OS')) deviceOS!: string;
  @Property(fact('OS Version')) deviceOSVersion!: string;
  @Property(fact('Application short name')) applicationName!: string;
  @Property(fact('Application')) completeApplicationName!: string;
  @Property(fact('Application version')) korvelVersion!: string;
  @Property(fact('Experience name')) experienceName!: string;

  async refresh(): Promise<void> {
    const system = SystemInfoService.getInstance();
    this.deviceName = isWebpage() ? unknownDeviceName : await system.getDeviceName();
    this.deviceOS = EnvironmentService.os;
    this.deviceOSVersion = EnvironmentService.osVersion;
    this.applicationName = getApplicationLabel();
    this.korvelVersion = system.getApplicationVersion(true);
    this.completeApplicationName = this.applicationName;
    this.experienceName = ExperienceService.getInstance().experienceName ?? '';

    const tags = await SettingsService.getSettingValue(ESettingName.Tags);
    if (Array.isArray(tags)) {
      this.tags = tags;
      this.tagsAsText = tags.join(',');
    }
    const displayName = EnvironmentService.isScrivelPlayMode
      ? await SettingsService.getDeviceName(true)
      : (await VexaCommunicationService.getAccountInfo())?.computerName;
    this.displayName = displayName ?? this.displayName;
  }
}
