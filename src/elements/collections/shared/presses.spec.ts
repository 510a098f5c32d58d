/*
 * Checks how buttons inside five collection types tell a press from a pan. `press` shows a
 * collection of two buttons, moves a finger to the left on the first pressable node and returns
 * the triggers that button raised. A move of 80 must leave the press without a release, while one
 * of 7 must still count as a full press.
 */
import { TestScreen } from '../../../testing/test-screen';
import { ComponentResolverService } from '../../component-resolver-service';

const buttons = ['Button', 'ToggleButton'].map((type) => ({
  type,
  name: type,
  container: { width: 200, height: 200, x: 150, y: 150 },
}));

/** What the button in focus has told of a finger that moves as far, and back. */
async function press(type: string, button: (typeof buttons)[number], by: number) {
  // Both component types are loaded before the screen shows them.
  for (const used of [type, button.type]) {
    await ComponentResolverService.importComponentForType(used);
  }
  const screen = TestScreen.open();
  // The second button starts at x 700, beyond the collection's width of 400.
  await screen.show({
    type,
    container: { width: 400, height: 300 },
    properties: { softMoveSpeed: 0, itemWidth: 200, itemHeight: 200 },
    items: [button, { ...button, name: 'Other', container: { ...button.container, x: 700 } }],
  });
  await screen.clock.settle();
  const node = screen.find('.pressable');
  const finger = screen.visitor.finger();
  await finger.press(node);
  await finger.moveBy({ x: -by, y: 0 }, 80);
  await finger.release();
  await screen.clock.settle();
  // Keeps the lines of this button and cuts out what follows the first ': '. The pattern 'hecked'
  // matches both "Checked" and "Unchecked", so a toggle that switched during a pan would make the
  // comparison fail.
  return screen.triggers
    .filter((line) => line.startsWith(button.name))
    .map((line) => line.split(': ')[1])
    .filter((trigger) => /Pressed|Released|hecked/.test(trigger));
}

describe.each(['AssetGrid', 'ScrollableGroupCollection', 'Carousel', 'AssetFlow', 'Swap'])(
  'a button in the collection %s',
  (type) => {
    it.each(buttons)(
      'is not pressed by a finger that moves the collection: $type',
      async (button) => {
        expect(await press(type, button, 80)).toEqual(['Pressed']);
      },
    );

    it('is pressed by one that trembles', async () => {
      expect(await press(type, buttons[0], 7)).toEqual(['Pressed', 'Released']);
    });
  },
);
