/*
 * Evaluates two decorated classes inside the test and inspects what reached the converter registry
 * and the metadata. The registry is shared by the whole module, so the test compares counts with a
 * starting value and removes its entry at the end.
 */
import { MetadataService } from '../../declaration/metadata-service';
import { Parameter } from '../../declaration/parameters';
import { Converter } from './converter';
import { ConverterService } from './converter-service';

it('registers declared static operations, the last one under a name, and refuses others', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const before = ConverterService.count;

  // Decorators run when the class definition is evaluated, so the order of these two classes
  // decides which registration lasts.
  class Doubling {
    @Converter({ displayName: 'Twice' })
    static testTwice(@Parameter({ name: 'input', type: Number }) input: number): number {
      return input * 2;
    }
  }
  class Repeating {
    @Converter({ displayName: 'Twice' })
    static testTwice(@Parameter({ name: 'text', type: String }) text: string): string {
      return text + text;
    }

    @Converter({ displayName: 'Thrice' })
    testThrice(): void {}
  }

  // Both `testTwice` share one entry and `testThrice` adds none.
  expect(ConverterService.count).toBe(before + 1);
  const info = ConverterService.findConverter('testTwice');
  expect(info?.ctor).toBe(Repeating);
  expect(info?.descriptor.value('ab')).toBe('abab');
  // Metadata belongs to the declaring class, so losing the registry entry leaves it intact.
  expect(MetadataService.fetchMetadatasFromProperty(Doubling, 'testTwice')).toMatchObject({
    'kv:displayName': 'Twice',
    'kv:dataType': 'action',
    'kv:params': ['input'],
    'kv:type': { 0: Number },
  });
  expect(warn).toHaveBeenCalledWith('The converter testThrice is not a static method.');
  // The decorator returns before it applies `Action`, so a refused method gets no metadata either.
  expect(MetadataService.fetchMetadatasFromProperty(Repeating, 'testThrice')).toEqual({});

  ConverterService.unregisterConverter('testTwice');
  expect(ConverterService.findConverter('testTwice')).toBeUndefined();
  warn.mockRestore();
});
