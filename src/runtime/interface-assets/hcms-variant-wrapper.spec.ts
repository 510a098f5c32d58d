/*
 * Checks which variation a variant begins with, and that `update` reports real changes only.
 */
import { onTestFinished } from 'vitest';
import { startTestPipeline } from '../../testing/test-pipeline';
import { HCMSVariantWrapper } from './hcms-variant-wrapper';

const languages = [
  { id: 1, name: 'English' },
  { id: 2, name: 'French' },
];

function choose(name: string, variations = languages): HCMSVariantWrapper {
  startTestPipeline();
  const variant = new HCMSVariantWrapper(variations, name);
  onTestFinished(() => {
    variant.dispose();
  });
  return variant;
}

describe('HCMSVariantWrapper', () => {
  // An unknown name falls back to the first variation; without variations nothing is selected.
  it.each([
    ['French', languages, 'French'],
    ['Welsh', languages, 'English'],
    ['French', [], undefined],
  ])('asked for %s among %j, begins with %s', (name, variations, selected) => {
    expect(choose(name, variations).wrappedData).toBe(selected);
  });

  it('changes by identifier or name, and tells whether it did', () => {
    const variant = choose('French');

    // From French, 1 selects English. 'English' is then selected already and 'Welsh' is unknown,
    // so neither changes anything; 'French' does again.
    const changes = [1, 'English', 'Welsh', 'French'].map((value) => variant.update(value));

    expect(changes).toEqual([true, false, false, true]);
    expect([String(variant), variant.hasVariationSelected(2)]).toEqual(['French', true]);
  });
});
