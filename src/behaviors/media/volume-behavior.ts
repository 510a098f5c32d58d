/*
 * Keeps an element's volume and tells of its changes. The action and outside assignments meet in
 * the `volume` setter, which converts the value, stores it in `_volume`, raises the trigger if the
 * stored value differs and refreshes the view of the current player. It does not call the player's
 * own setVolume(). Views hand in their player and must release it when they go.
 */
import { Action } from '../../core/declaration/action';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import type { VolumeElement } from './playable-element';

/** An element that can be heard. */
export class VolumeBehavior {
  static readonly className = 'VolumeBehavior';

  _mediaVolumeElement?: VolumeElement;

  /**
   * The bounds also hold for plain assignments: 7 is read back as 1.
   */
  @Property({
    displayName: 'Volume',
    description: 'Current volume in the media.',
    type: Number,
    defaultValue: 1,
    minValue: 0,
    maxValue: 1,
  })
  _volume!: number;

  @Property({
    displayName: 'Show volume',
    description: 'Show volume in controls bar',
    type: Boolean,
    defaultValue: false,
  })
  showVolume!: boolean;

  /** The player in the element's view; the last one counts until it is released. */
  get mediaVolumeElement(): VolumeElement | undefined {
    return this._mediaVolumeElement;
  }

  set mediaVolumeElement(player: VolumeElement | null | undefined) {
    this._mediaVolumeElement = player ?? this._mediaVolumeElement;
  }

  /** For a view that goes, which its player would keep alive. */
  releaseVolumeElement(player: VolumeElement): void {
    // A newer view may have handed in its player already; the late release of an older one must
    // not remove that.
    if (this._mediaVolumeElement === player) {
      this._mediaVolumeElement = undefined;
    }
  }

  get volume(): number {
    return this._volume;
  }

  /** What is no number changes nothing. */
  set volume(value: number) {
    const volume = TypeConversionService.convert(value, Number, this);
    // Besides what is no number, an unchanged volume ends here, without trigger or refresh.
    if (typeof volume !== 'number' || Number.isNaN(volume) || volume === this._volume) {
      return;
    }
    const formerVolume = this._volume;
    this._volume = volume;
    // Compares what was really stored, not what was asked for. With the volume at 1, a request for
    // 8 is stored as 1 and raises nothing.
    if (this._volume !== formerVolume) {
      this.raiseVolumeChanged();
    }
    // Runs even if the bounds undid the change, so the view is checked against the stored value.
    this._mediaVolumeElement?.changeDetector.detectChanges();
  }

  @Trigger({
    name: 'VolumeChanged',
    displayName: 'Volume is changed',
    description: 'Raised when the volume has been changed.',
  })
  raiseVolumeChanged(): void {}

  @Action({ displayName: 'Set volume', description: 'Set the volume.', validate: true })
  setVolume(
    @Parameter({
      name: 'volume',
      displayName: 'Volume',
      description: 'Desired volume of the media',
      type: Number,
      defaultValue: 1,
      minValue: 0,
      maxValue: 1,
    })
    volume: number,
  ): void {
    this.volume = volume;
  }
}
