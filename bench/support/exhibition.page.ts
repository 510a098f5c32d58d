/*
 * Supplies an asset type, records for any number of such assets, and the steps that turn a whole
 * experience record into a running experience and remove it again. `labels` only makes records;
 * `open` deserializes them, makes the result the current experience and waits for it to settle.
 * What `open` returns is what `close` needs.
 */
import { Action } from '../../src/core/declaration/action';
import { Asset } from '../../src/core/declaration/asset';
import { Parameter } from '../../src/core/declaration/parameters';
import { Property } from '../../src/core/declaration/property';
import { Trigger } from '../../src/core/declaration/trigger';
import type { ElementConfiguration, ElementJson } from '../../src/core/element-json/records';
import { ExperienceService } from '../../src/core/experience/experience-service';
import { ElementManager } from '../../src/runtime/element/element-manager';
import { KorvelElement } from '../../src/runtime/element/korvel-element';
import type { Experience } from '../../src/runtime/experience/experience';
import { SerializationService } from '../../src/runtime/serialization/serialization-service';
import { asset, bindingTo } from '../../src/testing/element-records';
import { settle } from './pipeline.page';

/** An asset of an ordinary size that needs no view. */
@Asset({ name: 'Label' })
export class Label extends KorvelElement {
  static override readonly className: string = 'Label';
  static changes = 0;

  @Property({ type: String, defaultValue: '' }) text!: string;
  @Property({ type: Number, defaultValue: 14 }) fontSize!: number;

  @Trigger({ name: 'Tapped' })
  raiseTapped(): void {}

  @Action({ displayName: 'Set text' })
  changeText(@Parameter({ name: 'text', type: String }) text: string): void {
    // The counter is shared by all labels and isn't reset here, so a check has to compare it with
    // its earlier value or set it back.
    this.text = text;
    Label.changes++;
  }
}

/** Every fifth shows the text of the one before it. */
export function labels(count: number): ElementConfiguration[] {
  // Label 4 is bound to Label 3 and shows "Exhibit 3", Label 9 to Label 8. Index 0 is never bound,
  // so each binding has a label before it to point to.
  return Array.from({ length: count }, (_, index) =>
    asset('Label', `Label ${index}`, {
      properties: {
        text: index % 5 === 4 ? bindingTo(`Label ${index - 1}`, 'text') : `Exhibit ${index}`,
        fontSize: 20,
      },
      container: { x: index, y: 2 * index, width: 200, height: 50, type: 'Static' },
    }),
  );
}

export async function open(json: ElementJson): Promise<Experience> {
  // The line that names the layout would stand between the results.
  const { log } = console;
  // Deserializing is synchronous, so only its own output is muted, and the log is back before
  // anything is awaited.
  console.log = () => undefined;
  const experience = SerializationService.deserialize(json);
  console.log = log;
  ExperienceService.getInstance().experience = experience;
  await settle();
  return experience;
}

export function close(experience: Experience): Promise<void> {
  ElementManager.deleteElement(experience);
  return settle();
}
