/*
 * Checks how elements are built from stored configurations, and how configured objects are found
 * again by number and scope. `TestThing` needs no set-up in the tests: its decorator has made it
 * known by type name once the module is loaded. The tables of `IdentifiableService` outlive a
 * single test, so they are cleared after each one.
 */
import { Watchable } from '../observation/watchable';
import { Asset } from './asset';
import { Factory } from './factory';
import { IdentifiableService } from './identifiable-service';

class Box {
  static readonly className = 'Box';
}

@Asset({ name: 'TestThing', container: Box })
class TestThing extends Watchable {
  static readonly className = 'TestThing';
  constructor(readonly containerType?: unknown) {
    super();
  }
}

afterEach(() => {
  IdentifiableService.clear();
});

it('builds an element of a registered type with its container class and an identifier of its own', () => {
  // Zero counts as no identifier here: the element must come out with a number above it.
  const thing = Factory.createFromConfiguration<TestThing>({ type: 'TestThing', korvelId: 0 });
  expect(thing).toBeInstanceOf(TestThing);
  expect(thing.containerType).toBe(Box);
  expect(thing.korvelId).toBeGreaterThan(0);
  expect(IdentifiableService.findIdentifiable(thing.korvelId as number)).toBe(thing);
});

it('finds configured objects by scope, tells who waits for them, and forgets what is empty', () => {
  // Both objects share this configuration, so number 7 alone can't tell them apart; the scope
  // does.
  const configuration = { korvelId: 7 };
  const [first, second] = [{ configuration }, { configuration }];
  const heard: unknown[] = [];
  const listener = (object: unknown) => {
    heard.push(object);
    // Leaving during the notification must not make the second listener miss the same object.
    IdentifiableService.unlistenToConfigurableRegistered(7, listener);
  };
  IdentifiableService.listenToConfigurableRegistered(7, listener);
  IdentifiableService.listenToConfigurableRegistered(7, (object) => heard.push(object));

  IdentifiableService.registerConfigurable(first);
  IdentifiableService.registerConfigurable(first);
  IdentifiableService.registerConfigurable(first, 'a');
  IdentifiableService.registerConfigurable(second, 'b');

  // The first registration reaches both listeners. The one that stays then hears one of the next
  // two calls for `first`, and finally `second`.
  expect(heard).toEqual([first, first, first, second]);
  expect(IdentifiableService.getConfigurable(7)).toBe(first);
  expect(IdentifiableService.getConfigurable(7, 'b')).toBe(second);
  expect(IdentifiableService.getConfigurable(8, 'b')).toBeUndefined();
  // An unknown number gives undefined, a known number without that scope gives null.
  expect(IdentifiableService.getConfigurable(7, 'c')).toBeNull();
  IdentifiableService.unregisterConfigurable(second, 'b');
  expect(IdentifiableService.getConfigurable(7, 'b')).toBeNull();
  expect(IdentifiableService.getConfigurables(7)).toEqual([first]);
  IdentifiableService.unregisterConfigurable(first, 'a');
  // With the last scope gone the number itself is forgotten, although `first` had also been
  // registered without a scope.
  expect(IdentifiableService.getConfigurables(7)).toBeUndefined();
});

it('shows what is missing in place of an element of an unknown type', () => {
  vi.spyOn(Factory, 'getConstructorByName').mockImplementation((name) =>
    name === 'Text' || name === 'AssetGrid' ? TestThing : undefined,
  );
  const plain = { type: 'Foo', properties: { fontSize: 3, color: 'red' } };
  const withItems = { type: 'Foo', items: [] };
  Factory.createFromConfiguration(plain);
  Factory.createFromConfiguration(withItems);
  // The configuration is rewritten in place: font size 3 becomes 14, while the colour stays.
  expect(plain).toEqual({
    type: 'Text',
    properties: {
      text: "Asset 'Foo' is not currently supported",
      fontSize: 14,
      isAdaptFontSize: true,
      color: 'red',
    },
  });
  expect(withItems.type).toBe('AssetGrid');
  vi.mocked(Factory.getConstructorByName).mockReturnValue(undefined);
  // When the replacement type is missing as well, the error names that one and not `Bar`.
  expect(() => Factory.createFromConfiguration({ type: 'Bar', items: [] })).toThrow(
    'Type does not exist ! (AssetGrid)',
  );
  vi.restoreAllMocks();
});
