/*
 * Checks that the default colours and pens of the tools bar are not shared between elements, and
 * that the icon properties, which are registered in a loop, carry readable titles.
 */
import { Asset } from '../../core/declaration/asset';
import { MetadataService } from '../../core/declaration/metadata-service';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { TestStage } from '../../testing/test-stage';
import { ToolsBarBehavior } from './tools-bar-behavior';

interface Drawing extends ToolsBarBehavior {}
@Asset({ name: 'TestDrawing', behaviors: [ToolsBarBehavior] })
class Drawing extends KorvelElement {
  static override readonly className = 'Drawing';
}

it('gives each element its own colours and pens, and the look of the player', async () => {
  const stage = TestStage.open();
  const [first, second] = [
    await stage.add<Drawing>({ type: 'TestDrawing' }),
    await stage.add<Drawing>({ type: 'TestDrawing' }),
  ];
  // One line changes the list itself and the next an object inside a list, so even a shallow copy
  // of the default pens would show up in the second element.
  first.availableColors.pop();
  first.availableStrokes[0].strokeWidth = 9;
  expect(second.availableColors.map(String)).toEqual([
    'rgba(29, 113, 184, 1)',
    'rgba(60, 60, 59, 1)',
    'rgba(149, 193, 31, 1)',
  ]);
  expect(second.availableStrokes).toMatchObject([
    { strokeWidth: 5, uRI_StrokeIcon: 'var(--annotation-pen-icon)' },
    { strokeHeight: 12, strokeOpacity: 0.7 },
  ]);
  // Without a setting there is no colour at all, which leaves the choice to the player.
  expect(second.toolButtonsFillColor).toBeUndefined();
});

it('names its icons for authors', () => {
  const members = MetadataService.fetchMetadatasFromClass(Drawing, 'property');
  // The second name contains "Light" and its title does not, as the title drops that word.
  const titles = ['annotationPenIconSelected', 'annotationBrushLightIcon'].map(
    (icon) => members[icon]['kv:displayName'],
  );
  expect(titles).toEqual(['Annotation Pen Icon Selected', 'Annotation Brush Icon']);
});
