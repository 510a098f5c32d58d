/*
 * Checks which file a Resource picks for the box of its owner, and which address it gives for a
 * text without a registered file. The choice is made at construction and again on each conversion
 * to text, where the credentials of that moment are applied too. The entry registered before each
 * test offers three known sizes and one unknown.
 */
import { EnvironmentService } from '../environment/environment-service';
import { Platform } from '../platform/platform';
import { TypeConversionService } from '../values/type-conversion-service';
import { type PropertyOwner, Resource } from './resource';
import { ResourceService } from './resource-service';

const host = 'https://host/12';

beforeEach(() => {
  // Identifier 0 must count as a real one. The full size is read from the properties, the other
  // sizes from the alternates themselves.
  ResourceService.register({
    korvelId: 0,
    uri: `${host}/full.png`,
    properties: { width: 2000, height: 1000 },
    alternates: [
      { uri: `${host}/half.png`, width: 1000, height: 500 },
      { uri: `${host}/quarter.png`, width: 500, height: 250 },
      { uri: `${host}/unknown.png` },
    ],
  });
});

afterEach(() => {
  ResourceService.clear();
});

// The file with the smallest sum of spare width and height wins; a negative sum rules a file out.
// For 600 × 300 the spare is 2100 for full, 600 for half and -150 for quarter, so half is taken.
// For 3000 × 2000 every sum is negative and the full size stays. The scale of 1.5 turns 400 × 200
// into 600 × 300.
it.each<[string, PropertyOwner | undefined, string]>([
  ['no owner', undefined, 'full'],
  ['an owner without a size', { container: {}, configuration: {} }, 'full'],
  ['600 × 300', { container: { width: 600, height: 300 } }, 'half'],
  ['400 × 200', { container: { width: 400, height: 200 } }, 'quarter'],
  ['3000 × 2000', { container: { width: 3000, height: 2000 } }, 'full'],
  [
    'a configured size',
    { container: { width: 0 }, configuration: { container: { width: '400', height: 200 } } },
    'quarter',
  ],
  [
    'a container scaled by two factors',
    { container: { width: 400, height: 200, transform: 'scaleX(1.5, 1.5) rotate(0deg)' } },
    'half',
  ],
])('chooses the file that fits %s', (_case, owner, expected) => {
  const resource = TypeConversionService.convert('player://resources/0', Resource, owner);
  expect((resource as Resource).url).toBe(`${host}/${expected}.png`);
});

it('follows the size of its owner, and signs the address that it gives', () => {
  const container = { width: 100, height: 100 };
  const resource = new Resource('player://resources/0', { container });
  ResourceService.setCredentials(host, { 'CloudFront-Signature': 's' });
  // At 100 × 100 the quarter was chosen. At 1500 × 100 the sums of half and quarter are negative,
  // so the conversion below moves to the full size.
  container.width = 1500;
  // Must come before the credentials are cleared, as the text is signed during the conversion; the
  // url field stays unsigned.
  const text = TypeConversionService.convert(resource, String);
  ResourceService.clearCredentials(host);

  expect(text).toBe(`${host}/full.png?Signature=s`);
  expect(resource.url).toBe(`${host}/full.png`);
  expect(resource.getOriginalSource()).toBe(`${host}/full.png`);
  expect(resource.getValue()).toBe('player://resources/0');
});

// The unknown size gives not-a-number, and no comparison with it is true, so no alternate can
// replace the full-size file.
it('keeps the full-size file when its size is not known', () => {
  const alternates = [{ uri: 'small.png', width: 500, height: 500 }];
  ResourceService.register({ korvelId: 1, uri: 'full.png', alternates });
  expect(new Resource('player://resources/1').getAlternateFromSize(10, 10)).toBe('full.png');
});

describe('the address of a text that is not registered', () => {
  const { platform } = EnvironmentService;
  afterEach(() => {
    EnvironmentService.platform = platform;
  });

  it.each([
    ['images/a.png', 'media:///images/a.png'],
    ['media:///a.png', 'media:///a.png'],
    ['assets/a.png', 'assets/a.png'],
    ['file:///a.png', 'file:///a.png'],
    ['HTTPS://host/a.png', 'HTTPS://host/a.png'],
    ['data:image/svg+xml,a', 'data:image/svg+xml,a'],
    ['blob:a', 'blob:a'],
    ['', ''],
    ['player://resources/7', 'player://resources/7'],
    ['player://resources/x', 'player://resources/x'],
  ])('%s is %s on the desktop, and the text elsewhere', (text, expected) => {
    EnvironmentService.platform = Platform.Desktop;
    // The owner's size has no effect here, because there is no record with alternates to choose
    // from.
    const resource = new Resource(text, { container: { width: 1, height: 1 } });
    expect(resource.toString()).toBe(expected);
    expect(resource.getOriginalSource()).toBeNull();
    // A new Resource is needed: the platform's prefix is put before the text in the constructor,
    // not in toString.
    EnvironmentService.platform = Platform.Web;
    expect(new Resource(text).toString()).toBe(text);
  });
});
