import { playDescription } from '../../core/animation/tween';
import { isPlainRecord } from '../../core/utils/is-plain-record';
import { isPresent } from '../../core/utils/is-present';
import type { KorvelElement } from '../../runtime/element/korvel-element';

type Members = Record<string, unknown>;

/** Does to the selected element what a message of the authoring tool asks for. */
export function obey(element: KorvelElement, message: unknown): unknown {
  const { type, content } = isPlainRecord(message) ? message : ({} as Members);
  if (!isPlainRecord(content)) {
    return undefined;
  }
  // The element has the first say on a name that both have.
  const owners = [element, element.container].filter(isPresent) as unknown as Members[];
  switch (type) {
    case 'property':
      return setProperties(owners, content);
    case 'action':
      return callAction(owners, content['action']);
    case 'animation':
      return element.container && playDescription(element.container, toDescription(content));
    default:
      return undefined;
  }
}

function setProperties(owners: Members[], values: Members): void {
  for (const [name, value] of Object.entries(withUsableNames(values))) {
    const owner = owners.find((members) => members[name] !== undefined);
    if (owner) {
      owner[name] = value;
    }
  }
}

function callAction(owners: Members[], name: unknown): unknown {
  if (!isUsableName(name)) {
    return undefined;
  }
  const owner = owners.find((members) => typeof members[name] === 'function');
  return owner && (owner[name] as () => unknown)();
}

/** The tool names in each keyframe what it animates; the library wants a list under each such name. */
function toDescription(received: Members): Members {
  const description = withUsableNames(received);
  if (Array.isArray(received['keyframes'])) {
    const keyframes = received['keyframes'].filter(isPlainRecord).map(withUsableNames);
    description['keyframes'] = keyframes;
    for (const keyframe of keyframes) {
      const name = keyframe['targets'];
      if (isUsableName(name)) {
        description[name] = [description[name] ?? [], keyframe].flat();
      }
    }
  }
  return description;
}

function withUsableNames(members: Members): Members {
  return Object.fromEntries(Object.entries(members).filter(([name]) => isUsableName(name)));
}

/** Through the members that every object has, a message could reach prototypes and classes. */
function isUsableName(name: unknown): name is string {
  return typeof name === 'string' && name !== 'prototype' && !(name in Object.prototype);
}
