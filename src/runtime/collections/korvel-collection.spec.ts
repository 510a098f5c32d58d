import { Collection, Asset } from '../../core/declaration/asset';
import { Factory } from '../../core/declaration/factory';
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import type { ElementConfiguration } from '../../core/element-json/records';
import { TestStage } from '../../testing/test-stage';
import { ElementContainer } from '../element/element-container';
import { ElementManager } from '../element/element-manager';
import { KorvelElement } from '../element/korvel-element';
import { DataFeed } from './data-feed';
import './deserialization-strategy';
import { KorvelCollection } from './korvel-collection';

@Asset({ name: 'TestCard' })
class Card extends KorvelElement {
  static override readonly className: string = 'Card';
}

@Collection({ name: 'TestRow', container: ElementContainer })
class Row extends KorvelCollection {
  static override readonly className: string = 'Row';
  received: string[] = [];

  @LifeCycleHook({ hookType: 'collection:setContainerToItem' })
  noteItem(item: KorvelElement): void {
    this.received.push(item.name);
  }
}

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

const card = (name: string): Card =>
  ElementManager.createElement<Card>({ type: 'TestCard', name, container: {} });

const cardTemplate: ElementConfiguration = { type: 'TestCard', korvelId: 900, container: {} };

function feed(...data: unknown[]): DataFeed {
  const created = Factory.createFromConstructor(DataFeed);
  created.initialize(cardTemplate);
  created.dataSource = data;
  return created;
}

function shown(row: KorvelCollection): unknown[] {
  return row.visibleItems.map((item) => item.bindingContext?.data ?? item.name);
}

it('shows elements and data in the order of its sources', async () => {
  const row = await stage.add<Row>({ type: 'TestRow' });
  row.addSources([card('A'), feed('F1', 'F2', 'F3'), card('B')]);
  await row.requestItems(0, -1);
  expect(shown(row)).toEqual(['A', 'F1', 'F2', 'F3', 'B']);
  expect(row.totalItemsCount).toBe(5);

  await row.requestItems(2, 2);
  expect(shown(row)).toEqual(['F2', 'F3']);
  expect(row.visibleItemsStartIndex).toBe(2);
});
