import { type DataReply, DefaultDataSource, replyWith } from '../../core/binding/data-source';
import { Inject } from '../../core/declaration/behavior-injection';
import { InternalProperty, Property } from '../../core/declaration/property';
import { Watchable } from '../../core/observation/watchable';
import { ObservableRecord } from '../../runtime/interface-assets/observable-record';

/** A medium that waits to be sent. */
export class SharingQueueItem extends Watchable {
  static readonly className: string = 'SharingQueueItem';

  /** The unsigned address of the full-size file; of a cached spreadsheet, its path. */
  @Property({
    displayName: 'uri',
    description: 'The Uri of the item in sharing queue',
    type: String,
    defaultValue: null,
  })
  uri!: string;

  /** Bytes. */
  @Property({
    displayName: 'fileSize',
    description: 'The file size of the item in sharing queue',
    type: Number,
    defaultValue: 0,
  })
  fileSize!: number;

  /** `address` is the one under which the medium was added, where that is not its `uri`. */
  constructor(
    uri: string,
    fileSize = 0,
    public contentType?: string,
    private readonly address = uri,
  ) {
    super();
    this.uri = uri;
    this.fileSize = fileSize;
  }

  isAt(address: string): boolean {
    return address === this.uri || address === this.address;
  }
}

export interface SharingQueueList extends DefaultDataSource {}

/** The waiting media of one kind, which a collection can show. */
@Inject({ behaviors: [DefaultDataSource] })
export class SharingQueueList extends Watchable {
  static readonly className: string = 'SharingQueueList';

  /** Each medium is an object of its own, which stays the same as long as it waits. */
  readonly reading = 0;
  items: SharingQueueItem[] = [];
  @InternalProperty() itemsCount = 0;

  /** To be called after `items` has changed. */
  update(): void {
    this.itemsCount = this.items.length;
    this.notifySubscribers();
  }

  _requestItems(start: number, count: number): DataReply {
    return replyWith(this.items, start, count);
  }
}

export class SharingQueue extends ObservableRecord {
  static readonly className: string = 'SharingQueue';

  @List('Images', 'The list of exported images in sharing queue')
  images!: SharingQueueList;

  @List('Videos', 'The list of exported videos in sharing queue')
  videos!: SharingQueueList;

  @List('Documents', 'The list of exported documents in sharing queue')
  documents!: SharingQueueList;

  @List('MeshModels', 'The list of exported mesh models in sharing queue')
  meshModels!: SharingQueueList;

  @List('Excel files', 'The list of Excel files in sharing queue')
  excelFiles!: SharingQueueList;

  get lists(): SharingQueueList[] {
    return [this.images, this.videos, this.documents, this.meshModels, this.excelFiles];
  }

  get allItems(): SharingQueueItem[] {
    return this.lists.flatMap(({ items }) => items);
  }

  /** Gives the items that were taken out. Nobody is told. */
  remove(isWanted: (item: SharingQueueItem) => boolean = () => true): SharingQueueItem[] {
    const removed = this.allItems.filter(isWanted);
    for (const list of this.lists) {
      list.items = list.items.filter((item) => !isWanted(item));
    }
    return removed;
  }
}

function List(displayName: string, description: string): PropertyDecorator {
  return Property({
    displayName,
    description,
    type: SharingQueueList,
    readOnly: true,
    defaultValue: () => new SharingQueueList(),
  });
}
