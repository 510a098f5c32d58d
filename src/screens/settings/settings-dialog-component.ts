import { DialogRef } from '@angular/cdk/dialog';
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { EnvironmentService } from '../../core/environment/environment-service';
import { OS } from '../../core/platform/os';
import { ScreenshotService } from '../../core/platform/screenshot-service';
import { ESettingName } from '../../core/settings/setting-names';
import { AdvancedSettingsComponent } from './pages/advanced-settings-component';
import { GeneralSettingsComponent } from './pages/general-settings-component';
import { KeyboardSettingsComponent } from './pages/keyboard-settings-component';
import { KorvelOnlySettingsComponent } from './pages/korvel-only-settings-component';
import { LaunchExitSettingsComponent } from './pages/launch-exit-settings-component';
import type { SettingChange } from './pages/settings-page-component';
import { SettingsDraft } from './settings-draft';

/** The values are the labels. */
enum ESettingTab {
  General = 'General',
  LaunchExit = 'Launch and Exit',
  Keyboard = 'Keyboard',
  Advanced = 'Advanced',
  KorvelOnly = 'Korvel Only',
}

const isWindowWide = () => window.innerWidth > 768;

/** Tabs beside their page, or in a narrow window sections of which at most one is open. */
@Component({
  selector: 'settings',
  imports: [
    AdvancedSettingsComponent,
    GeneralSettingsComponent,
    KeyboardSettingsComponent,
    KorvelOnlySettingsComponent,
    LaunchExitSettingsComponent,
    MatButton,
    MatIcon,
    NgTemplateOutlet,
  ],
  templateUrl: './settings-dialog-component.html',
  styleUrl: './settings-dialog-component.css',
  host: {
    class: 'screen-sheet',
    '[class.wide]': 'desktopView()',
    '(window:resize)': 'checkMobileView()',
  },
})
export class SettingsDialogComponent {
  protected readonly ESettingName = ESettingName;
  protected readonly ESettingTab = ESettingTab;
  protected readonly draft = new SettingsDraft();
  protected readonly desktopView = signal(isWindowWide());
  protected readonly tabs = computed(() => [
    ESettingTab.General,
    ESettingTab.LaunchExit,
    ESettingTab.Keyboard,
    ...(EnvironmentService.os === (OS.Android as string) ? [ESettingTab.Advanced] : []),
    ...(this.draft.account()?.canSwitchEnvironment ? [ESettingTab.KorvelOnly] : []),
  ]);
  protected readonly selectedTab = linkedSignal<boolean, ESettingTab | undefined>({
    source: this.desktopView,
    computation: (isWide, previous) =>
      isWide ? (previous?.value ?? ESettingTab.General) : undefined,
  });

  private readonly dialog = inject(DialogRef);

  protected checkMobileView(): void {
    this.desktopView.set(isWindowWide());
  }

  protected onTabChange(tab: ESettingTab): void {
    const closesSection = !this.desktopView() && tab === this.selectedTab();
    this.selectedTab.set(closesSection ? undefined : tab);
  }

  protected async onSettingChange({ field, value }: SettingChange): Promise<void> {
    await this.draft.change(field, value);
    if (field === ESettingName.UseCastToTakeScreenshot && value) {
      await askForCaptureConsent();
    }
  }

  protected async applyChanges(): Promise<void> {
    await this.draft.save();
    this.dialog.close();
  }
}

/** Android asks at the first capture. That should be now, while somebody is there to answer. */
async function askForCaptureConsent(): Promise<void> {
  try {
    await ScreenshotService.getInstance().getScreenshotAsBase64('screenshot', 10);
  } catch {
    // A refusal is an answer too, and the picture is of no use.
  }
}
