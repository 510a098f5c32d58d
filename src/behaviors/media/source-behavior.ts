/*
 * Gives an element a source, keeps the resource registry in step with it and reports why a medium
 * failed. A change goes through the `source` setter, also when the action starts it: the old
 * registration is dropped, the value stored, the trigger raised and the element registered again.
 * The raw value stays in `_source`, while the getter works out the address from it at each read.
 * Disposal ends the registration.
 */
import { Action } from '../../core/declaration/action';
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { Resource } from '../../core/resources/resource';
import { ResourceService } from '../../core/resources/resource-service';
import { isPresent } from '../../core/utils/is-present';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { ELoadingState } from '../shared/enumerations';

/**
 * Only these two fields are read, so a plain object serves as well as a real MediaError.
 */
type MediaFailure = Pick<MediaError, 'code' | 'message'>;

/** By the codes of media elements. */
const mediaFailures = new Map<number, { level: LogLevel; text: string }>([
  [1, { level: LogLevel.Verbose, text: 'The user canceled the media.' }],
  [2, { level: LogLevel.Warning, text: 'A network error occurred while fetching the media.' }],
  [3, { level: LogLevel.Error, text: 'An error occurred while decoding the media.' }],
  [
    4,
    {
      level: LogLevel.Error,
      text: 'The media is missing or is in a format not supported by your browser.',
    },
  ],
]);

/** Tells a medium that can't be loaded from none at all. */
export function getFailedLoadingState(source: unknown): ELoadingState {
  // An empty text counts as no medium, just like a missing value.
  return isPresent(source) && source !== '' ? ELoadingState.Failed : ELoadingState.Empty;
}

/**
 * Merged with the class, so that `this` has the type of the element on which the behavior sits.
 */
export interface SourceBehavior extends KorvelElement {}

/** An element that shows or plays one medium. */
export class SourceBehavior {
  static readonly className = 'SourceBehavior';

  @Property({
    displayName: 'Source',
    description: 'Source of the element (ex: image path, video path, ...)',
    type: Resource,
  })
  _source?: Resource | string | null;

  /** The address from which the medium is loaded; empty when there is none. */
  get source(): string {
    const source = this._source;
    const given = source instanceof Resource ? source.getValue() : source;
    // Data from outside can contain the text.
    if (!isPresent(given) || given === 'undefined') {
      return '';
    }
    // A text that starts with http, https, ftp or ftps and "://", in either case, is returned as
    // it is; other texts, such as 'first.png', pass through sanitizePath(). A Resource gives its
    // own string form here, not the getValue() result tested above.
    return typeof source === 'string' && !/^(https?|ftps?):\/\//i.test(source)
      ? SanitizerUtils.sanitizePath(source)
      : String(source);
  }

  set source(source: Resource | string | null | undefined) {
    // Setting the same address twice does nothing. A missing value never takes this way out, so
    // each removal raises the trigger, even if there was no source before.
    if (isPresent(source) && String(source) === this.source) {
      return;
    }
    // Order matters: the old registration ends before the value changes, and the trigger is raised
    // with the new source in place but not yet registered.
    ResourceService.unregisterAsset(this);
    this._source = source;
    this.raiseSourceChanged();
    ResourceService.registerAsset(this, this._source);
  }

  @Trigger({ name: 'SourceChanged', displayName: 'Source Changed' })
  raiseSourceChanged(): void {}

  @Action({
    displayName: 'Change Content',
    description: 'Replace current content with new content located at a specified URI.',
  })
  changeSource(
    @Parameter({
      name: 'source',
      displayName: 'Source',
      description: 'The new source',
      type: Resource,
    })
    source: Resource | string | null,
  ): void {
    this.source = source;
  }

  /** The address as it is configured, without what opens protected files. */
  getSourceRelativePath(): string | null {
    // A string comes back just as stored, without the cleaning that the `source` getter does.
    const source = this._source;
    return typeof source === 'string' ? source : ResourceService.unsignUrl(source?.getValue());
  }

  logMediaError(name: string, type: string, failure?: MediaFailure | null): void {
    if (!failure) {
      return;
    }
    // An element without a source can report code 4 too; that is logged as verbose with no text. A
    // code outside the map, such as 9, becomes a warning about an unknown error.
    const { level, text } =
      failure.code === 4 && !this.getSourceRelativePath()
        ? { level: LogLevel.Verbose, text: '' }
        : (mediaFailures.get(failure.code) ?? {
            level: LogLevel.Warning,
            text: 'An unknown error occurred.',
          });
    // Spread into the call below, an empty list adds no argument, so the logger gets a fourth one
    // only if there is a message.
    const details = failure.message ? [`\nError message: ${failure.message}`] : [];
    const message = `Media error on '${name}'(${type}): ${text}`;
    LoggerService.debug(level, 'player', message, ...details);
  }

  @LifeCycleHook({ hookType: 'element:dispose' })
  sourceBehaviorDisposeHook(): void {
    // Otherwise a lookup by resource could still return the disposed element.
    ResourceService.unregisterAsset(this);
  }
}
