import { onTestFinished } from 'vitest';
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { EPropagationMode } from '../../core/declaration/tree-event';
import { Trigger } from '../../core/declaration/trigger';
import type { ActionConfiguration } from '../../core/element-json/records';
import { KorvelElement } from '../../runtime/element/korvel-element';

let story: string[] = [];

/** An element for tests that read like a story: it is tapped, and says what its triggers tell it to say. */
@Asset({ name: 'TestActor' })
export class TestActor extends KorvelElement {
  static override readonly className: string = 'TestActor';

  @Property({ type: String }) mood?: string;
  @Property({ type: Number, readOnly: true }) age?: number;

  /** What all actors say until the test ends, as "<name>: <words>". */
  static listen(): string[] {
    story = [];
    onTestFinished(() => {
      story = [];
    });
    return story;
  }

  @Trigger({ name: 'Tapped', propagationMode: EPropagationMode.UntilUsed })
  raiseTapped(
    @Parameter({ name: 'finger' }) _finger?: string,
    @Parameter({ name: 'originTapEvent' }) _originTapEvent?: unknown,
  ): void {}

  @Trigger({ name: 'KeyPressed', propagationMode: EPropagationMode.UntilUsed })
  raiseKeyPressed(@Parameter({ name: 'keys' }) _keys: string): void {}

  @Action({ displayName: 'Say' })
  say(@Parameter({ name: 'words', type: String }) words?: string): void {
    story.push(`${this.name}: ${words}`);
  }
}

/** The action record by which the actor with that identifier says something. */
export function say(target: number, words: unknown, delay?: unknown): ActionConfiguration {
  return { name: 'say', target, parameters: { words }, delay };
}
