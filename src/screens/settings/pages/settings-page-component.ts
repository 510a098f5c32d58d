import { Directive, output } from '@angular/core';
import { ESettingName } from '../../../core/settings/setting-names';

export interface SettingChange {
  field: ESettingName;
  value: boolean;
}

/** The base of the pages on which something can be ticked. */
@Directive()
export abstract class SettingsPageComponent {
  readonly valueChanged = output<SettingChange>();

  protected readonly ESettingName = ESettingName;
}
