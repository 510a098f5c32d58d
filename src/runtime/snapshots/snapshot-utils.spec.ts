/*
 * Checks which font faces are handed to the renderer for the texts in a view. The rules are parsed
 * by the browser's own style sheet and read back, so only valid ones count.
 */
import { onTestFinished } from 'vitest';
import { Platform } from '../../core/platform/platform';
import { FontService } from '../../loading/fonts/font-service';
import { useDevice } from '../../testing/stand-ins/device';
import { SnapshotUtils } from './snapshot-utils';

/** The faces that a browser reads from the rules for texts with these styles. */
function embeddedFaces(...styles: string[]): string[] {
  // Two weights of one family, in a list that is shared and therefore emptied after the test.
  FontService.fontFaces = ['400', '700'].map((fontWeight) => ({
    fontFamily: 'Open Sans',
    fontStyle: 'normal',
    fontWeight,
    fontStretch: 'normal',
    src: `url(/fonts/${fontWeight}.ttf)`,
  }));
  onTestFinished(() => {
    FontService.fontFaces = [];
  });
  const view = document.createElement('div');
  view.innerHTML = styles.map((style) => `<p><b class="text" style="${style}"></b></p>`).join('');
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(SnapshotUtils.getFonts(view));
  return ([...sheet.cssRules] as CSSFontFaceRule[]).map(
    ({ style }) => `${style.getPropertyValue('font-weight')} ${style.getPropertyValue('src')}`,
  );
}

const bold = "font: normal 700 12px 'Open Sans'";
const regularFace = '400 url("/fonts/400.ttf")';
const boldFace = '700 url("/fonts/700.ttf")';

describe('the fonts of a snapshot', () => {
  // Two bold texts need the bold face once. Weight 600 matches neither 400 nor 700, so both faces
  // are given. Arial and a text without a style have no registered face and add nothing.
  it.each([
    ['a face once for all its texts', [bold, bold], [boldFace]],
    ['the family when no face fits', ["font: 600 12px 'Open Sans'"], [regularFace, boldFace]],
    ["nothing of the device's own fonts", ['font-family: Arial', ''], []],
  ])('hold %s', (_, styles, faces) => {
    expect(embeddedFaces(...styles)).toEqual(faces);
  });

  it('are read as files on BrightSign', () => {
    // The same address "/fonts/700.ttf" is expected with the file scheme on this platform.
    useDevice(Platform.BrightSign);

    expect(embeddedFaces(bold)).toEqual(['700 url("file:///fonts/700.ttf")']);
  });
});
