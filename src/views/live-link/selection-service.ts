import { type ChangeDetectorRef, Injectable, type OnDestroy } from '@angular/core';
import { EElementState } from '../../core/declaration/element-state';
import { MetadataService } from '../../core/declaration/metadata-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { PropagatingProperty } from '../../core/observation/propagating-property';
import { PostMessageService } from '../../core/page/post-message-service';
import { isPlainRecord } from '../../core/utils/is-plain-record';
import type { KorvelElement } from '../../runtime/element/korvel-element';

/** The view of a container, as far as a selection concerns it. */
export interface SelectableView {
  readonly element: KorvelElement | null | undefined;
  readonly changeDetector: ChangeDetectorRef;
  isSelected: boolean;
}

const greeting = 'Xtmnrf Wthfa';
const reply = 'Scrivel Tarvo';

/** Knows the element that was clicked last, and keeps the authoring tool informed of it. */
@Injectable({ providedIn: 'root' })
export class SelectionService implements OnDestroy {
  selectedAsset: KorvelElement | null = null;
  selectedContainer: SelectableView | null = null;

  private readonly authoringWindow = (window.opener as Window | null) ?? window.top;
  private isLinkOpen = false;

  private readonly onPropertyChanged = (name: string, value: unknown): void =>
    this.updateProperty(name, value);

  private readonly onDisposed = (): void => this.assetClicked([]);

  private readonly onMessageReceived = ({ source, origin, data }: MessageEvent<string>): void => {
    if (source === this.authoringWindow && isReply(data)) {
      this.openLink(origin);
    }
  };

  constructor() {
    // Any page can open or frame the player, and whoever answers may read and change what it shows.
    const { isScrivelPlayMode } = EnvironmentService;
    if (isScrivelPlayMode && this.authoringWindow && this.authoringWindow !== window) {
      window.addEventListener('message', this.onMessageReceived);
      // The tool's origin is not known yet, and the greeting gives nothing away.
      const message = JSON.stringify({ type: 'initialization', content: greeting });
      this.authoringWindow.postMessage(message, '*');
    }
  }

  ngOnDestroy(): void {
    window.removeEventListener('message', this.onMessageReceived);
  }

  /** The views under one click, innermost first. */
  assetClicked([view]: readonly SelectableView[]): void {
    this.selectedAsset?.unsubscribeFromPropertiesChanges(this.onPropertyChanged);
    this.selectedAsset?.unsubscribeFromElementStateChanged(EElementState.Disposed, this.onDisposed);
    this.mark(null);
    // A click is told late, and the tap before it may have ended the scene.
    const element = view?.element;
    this.selectedAsset = element && element.state !== EElementState.Disposed ? element : null;
    if (this.selectedAsset && this.isLinkOpen) {
      this.mark(view);
      PostMessageService.sendMessage({ type: 'element', content: describe(this.selectedAsset) });
    }
    this.selectedAsset?.subscribeToPropertiesChanges(this.onPropertyChanged);
    this.selectedAsset?.subscribeToElementStateChanged(EElementState.Disposed, this.onDisposed);
  }

  updateProperty(name: string, value: unknown): void {
    PostMessageService.sendMessage({ type: 'property', content: { [name]: toSentValue(value) } });
  }

  private openLink(origin: string): void {
    window.removeEventListener('message', this.onMessageReceived);
    this.isLinkOpen = true;
    PostMessageService.otherOrigin = origin;
    PostMessageService.otherWindow = this.authoringWindow;
    // Messages that come before the module wait for it, in their order.
    const remoteControl = import('./remote-control');
    PostMessageService.addEventListener((message) => {
      const element = this.selectedAsset;
      if (element) {
        remoteControl
          .then(({ obey }) => obey(element, message))
          .catch((failure: unknown) => {
            LoggerService.error('player', 'Fail to apply received message.', failure);
          });
      }
    });
  }

  private mark(view: SelectableView | null): void {
    for (const changed of [this.selectedContainer, view]) {
      if (changed) {
        changed.isSelected = changed === view;
        changed.changeDetector.detectChanges();
      }
    }
    this.selectedContainer = view;
  }
}

function isReply(text: string): boolean {
  try {
    const message: unknown = JSON.parse(text);
    return (
      isPlainRecord(message) && message['type'] === 'initialization' && message['content'] === reply
    );
  } catch (failure) {
    LoggerService.error('player', 'Fail to parse received message.', failure);
    return false;
  }
}

function describe(element: KorvelElement): object {
  const membersOf = (owner: object | null) =>
    owner && MetadataService.fetchMetadatasFromInstance(owner, undefined, true, true);
  return {
    metadatas: { ...membersOf(element.container), ...membersOf(element) },
    state: element.state,
    id: element.korvelId,
  };
}

/** The JSON text of a propagating property would hold its whole owner, and none of its values. */
function toSentValue(value: unknown): unknown {
  if (value instanceof PropagatingProperty) {
    const { localValue, inheritedValue, resultingValue } = value;
    return { localValue, inheritedValue, resultingValue };
  }
  return value;
}
