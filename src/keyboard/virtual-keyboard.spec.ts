/*
 * Tests the keyboard element alone on a stage, and then the path from a request to show it to its
 * disappearance during a visit. The second test runs for two kinds of requestor: the element
 * itself, and a DOM field registered as the element's view. In both, emptying the list that holds
 * the requestor has to hide the keyboard.
 */
import { ObjectsDataSource } from '../core/binding/objects-data-source';
import { Platform } from '../core/platform/platform';
import { SettingsService } from '../core/settings/settings-service';
import '../elements/basic/text-input/text-input';
import type { DataFeed } from '../runtime/collections/data-feed';
import type { Layer } from '../runtime/containers/layer';
import { ElementViews } from '../runtime/element/element-views';
import type { KorvelElement } from '../runtime/element/korvel-element';
import { EKeyboardRequest, type KeyboardRequestor } from '../runtime/experience/virtual-keyboard';
import { asset, experience, scene } from '../testing/element-records';
import { useDevice } from '../testing/stand-ins/device';
import { TestStage } from '../testing/test-stage';
import { TestVisit } from '../testing/test-visit';
import './virtual-keyboard';
import type { VirtualKeyboard } from './virtual-keyboard';
import './virtual-keyboard-service';

it('begins hidden, and tells its view when it is wanted', async () => {
  const stage = TestStage.open();
  const keyboard = await stage.add<VirtualKeyboard>({ type: 'VirtualKeyboard' });
  const changes: unknown[] = [];
  keyboard.subscribeToPropertiesChanges((name) => changes.push(name));
  // Two of the three values equal the defaults of the class, so only `isShown` may be reported.
  Object.assign(keyboard, { isShown: true, isManipulated: false, containerScale: 1 });
  await stage.clock.settle();
  expect(changes).toEqual(['isShown']);
});

function showFieldOf(element: KorvelElement): KeyboardRequestor {
  const field = document.createElement('input');
  // The field is not attached to the document, so this registration is its link to the element.
  ElementViews.register(field, { element, isAssetView: true });
  return field;
}

it.each([
  ['a text input', (element: KorvelElement) => element],
  ['a page', showFieldOf],
])('goes with the row in which somebody types into %s', async (_, findField) => {
  useDevice(Platform.Desktop);
  // The service ignores requests to show the keyboard unless the setting reads true.
  vi.spyOn(SettingsService, 'getKeyboardSettingValue').mockResolvedValue(true);
  const rows = (...names: string[]) => new ObjectsDataSource(names.map((name) => ({ name })));
  const list = { dataSource: rows('Rice'), dataTemplate: asset('TextInput', 'Note') };
  const visit = await TestVisit.begin(experience([scene('Votes', [list])]));
  const keyboard = visit.find<VirtualKeyboard>('Virtual Keyboard');
  const note = visit.find<KorvelElement>('Note');
  note.requestToParents(EKeyboardRequest.Show, { requestor: findField(note) });
  expect(keyboard.isShown).toBe(true);

  const [feed] = visit.find<Layer>('Votes layer').sources as DataFeed[];
  // The empty source drops the only row, "Rice", and with it the note that asked for the keyboard.
  feed.dataSource = rows();
  await visit.clock.settle();
  expect(keyboard.isShown).toBe(false);
});
