/*
 * Puts SourceBehavior on a small test element and checks it through a TestStage, which records the
 * triggers raised. The first two tests change the source and watch the triggers, the value read
 * back and the lookup by resource. The last one spies on the logger and compares the complete
 * argument list of each call.
 */
import { Asset } from '../../core/declaration/asset';
import { LoggerService } from '../../core/logging/logger-service';
import { ResourceService } from '../../core/resources/resource-service';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { TestStage } from '../../testing/test-stage';
import { SourceBehavior } from './source-behavior';

/**
 * Merged with the class below, this gives the type checker the members that the listed behavior
 * supplies at run time.
 */
interface Picture extends SourceBehavior {}
@Asset({ name: 'TestSourcePicture', behaviors: [SourceBehavior] })
class Picture extends KorvelElement {
  static override readonly className: string = 'Picture';
}

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

it('can be found by what it shows', async () => {
  const picture = await stage.add<Picture>({
    type: 'TestSourcePicture',
    name: 'picture',
    properties: { source: 'first.png' },
  });
  picture.changeSource('second.png');
  // The address is already the current one, so the setter returns early and no second trigger is
  // raised.
  picture.changeSource('second.png');
  expect(stage.triggers).toEqual(['picture: SourceChanged']);
  expect(picture.source).toBe('second.png');
  const findAll = () =>
    ['first.png', 'second.png'].map((source) => ResourceService.findAssetsByResource(source));
  // The change must drop the entry under the old address, and the removal below the one under the
  // new.
  expect(findAll()).toEqual([[], [picture]]);
  await stage.remove(picture);
  expect(findAll()).toEqual([[], []]);
});

it('has an empty source when it has none, and says so each time it is taken away', async () => {
  const picture = await stage.add<Picture>({ type: 'TestSourcePicture', name: 'picture' });
  expect(picture.source).toBe('');
  picture.changeSource(null);
  // A missing source skips the comparison with the current one, so this second call raises the
  // trigger again.
  picture.changeSource(null);
  expect(stage.triggers).toEqual(['picture: SourceChanged', 'picture: SourceChanged']);
  picture.changeSource('undefined');
  expect(picture.source).toBe('');
});

const missing = 'The media is missing or is in a format not supported by your browser.';
const interrupted = 'A network error occurred while fetching the media.';

// Code 4 is an error only if there is a source; without one it sinks to verbose and loses its
// text. A message from the browser becomes one more argument.
it.each([
  ['film.mp4', 4, '', ['error', 'player', `Media error on 'film'(Video): ${missing}`]],
  ['', 4, '', ['verbose', 'player', "Media error on 'film'(Video): "]],
  [
    'film.mp4',
    2,
    'cut',
    ['warning', 'player', `Media error on 'film'(Video): ${interrupted}`, '\nError message: cut'],
  ],
])('with the source %j, logs the failure %i %s', async (source, code, message, entry) => {
  const picture = await stage.add<Picture>({ type: 'TestSourcePicture' });
  picture.source = source;
  const debug = vi.spyOn(LoggerService, 'debug');
  onTestFinished(() => {
    debug.mockRestore();
  });
  picture.logMediaError('film', 'Video', { code, message });
  expect(debug.mock.calls).toEqual([entry]);
});
