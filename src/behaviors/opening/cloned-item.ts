import { BindingService } from '../../core/binding/binding-service';
import { isElement } from '../../core/declaration/brands';
import { EElementState } from '../../core/declaration/element-state';
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import { MetadataService } from '../../core/declaration/metadata-service';
import { notifiedNameOf } from '../../core/declaration/property';
import type {
  ConfigurationValues,
  ElementConfiguration,
  TriggerConfiguration,
} from '../../core/element-json/records';
import { PropagatingProperty } from '../../core/observation/propagating-property';
import { Resource } from '../../core/resources/resource';
import { isPresent } from '../../core/utils/is-present';
import { isCollection } from '../../runtime/collections/is-collection';
import type { KorvelElement } from '../../runtime/element/korvel-element';

/** What speaks of the item's own content, its player or its place in an autoscroll, and not of the copy's. */
const untransferable: ReadonlySet<string> = new Set([
  'focusedElements',
  'visibleItemsStartIndex',
  'totalItemsCount',
  'hasInfiniteItems',
  'playableState',
  'autoscrollScope',
  'autoscrollDisabledAutoplayTypes',
]);

const triggerSettingLists = [
  'timerTriggersConfiguration',
  'inactivityTriggersConfiguration',
  'activityDetectedTriggersConfiguration',
  'dropTargetTriggersConfiguration',
] as const;

/**
 * Writes what the item is like just now into the configuration of its copy, and turns to the copy what
 * names the item itself. The same for all elements inside.
 */
export function updateClonedItem(item: KorvelElement, copy: KorvelElement): void {
  const configuration = copy.configuration as ElementConfiguration;
  const { properties, container, triggers = [] } = configuration;
  const [itemAddress, copyAddress] = [addressOf(item), addressOf(copy)];
  const takeOver = (from: object | null, to: object | null, section?: ConfigurationValues) => {
    if (!from || !section) {
      return;
    }
    for (const [name, value] of readProperties(from)) {
      if (!BindingService.isBinding(section[name])) {
        if (isPresent(value)) {
          section[name] = value;
        }
      } else if (section[name] === itemAddress && itemAddress !== copyAddress) {
        section[name] = copyAddress;
        if (to) {
          BindingService.createBinding(copyAddress, to, name, copy);
        }
      }
    }
  };
  takeOver(item, copy, properties);
  takeOver(item.container, copy.container, container);

  for (const setting of triggerSettingLists.flatMap<{ korvelId: number }>(
    (list) => container?.[list] ?? [],
  )) {
    assignNewIdentifier(setting, triggers);
  }
  for (const action of triggers.flatMap(({ actions }) => actions ?? [])) {
    if (action.target === itemAddress) {
      action.target = copyAddress;
    }
  }
  applyPlainValues(copy);

  const items = contentOf(item);
  for (const [position, inner] of contentOf(copy).entries()) {
    if (items[position]) {
      updateClonedItem(items[position], inner);
    }
  }
}

/** For a copy that has its place: it starts from the values that the item shows, bound ones too. */
export function applyClonedConfiguration(copy: KorvelElement, item?: KorvelElement): void {
  applyPlainValues(copy);
  if (item && copy.state === EElementState.Loaded) {
    takeOverBoundValues(item, copy);
  } else if (item) {
    const onLoaded = () => {
      copy.unsubscribeFromElementStateChanged(EElementState.Loaded, onLoaded);
      takeOverBoundValues(item, copy);
    };
    copy.subscribeToElementStateChanged(EElementState.Loaded, onLoaded);
  }
  const items = contentOf(item);
  for (const [position, inner] of contentOf(copy).entries()) {
    applyClonedConfiguration(inner, items[position]);
  }
}

/** The copy has its bindings since it was built; applying them again would double them. */
function applyPlainValues(copy: KorvelElement): void {
  copy.applyConfiguration(undefined, true);
}

function takeOverBoundValues(item: KorvelElement, copy: KorvelElement): void {
  const section = copy.configuration?.properties ?? {};
  const ownValues = readProperties(copy);
  for (const [name, value] of readProperties(item)) {
    const isBound = BindingService.isBinding(section[name]) && section[name] !== addressOf(copy);
    if (isBound && isPresent(value) && value !== ownValues.get(name)) {
      (copy as unknown as ConfigurationValues)[name] = value;
    }
  }
}

/** The declared properties that a copy may have too, as a configuration would give them. */
function readProperties(object: object): Map<string, unknown> {
  const values = new Map<string, unknown>();
  for (const member of Object.keys(
    MetadataService.fetchMetadatasFromInstance(object, 'property'),
  )) {
    const name = notifiedNameOf(member);
    if (!untransferable.has(name)) {
      values.set(name, toConfiguredValue((object as ConfigurationValues)[member]));
    }
  }
  return values;
}

function toConfiguredValue(value: unknown): unknown {
  if (value instanceof PropagatingProperty) {
    return value.localValue ?? value.resultingValue;
  }
  // A resource picks the file that fits its own element, and the copy may be much larger.
  return value instanceof Resource ? value.getValue() : value;
}

/** Trigger records select their setting by a condition on its identifier. */
function assignNewIdentifier(
  setting: { korvelId: number },
  triggers: readonly TriggerConfiguration[],
): void {
  const former = String(setting.korvelId);
  setting.korvelId = IdentifiableService.generateIdentifier();
  const follow = (condition: TriggerConfiguration['conditions']) => {
    if (condition && 'conditions' in condition) {
      condition.conditions.forEach(follow);
    } else if (
      condition?.leftOperand === 'player://trigger/timerId' &&
      condition.rightOperand === former
    ) {
      condition.rightOperand = String(setting.korvelId);
    }
  };
  for (const { conditions } of triggers) {
    follow(conditions);
  }
}

function addressOf({ configuration }: KorvelElement): string {
  return `player://experience/${configuration?.korvelId}/`;
}

/** Data feeds are left out: a clone has none, and what they generate follows its data. */
function contentOf(element: KorvelElement | undefined): KorvelElement[] {
  return isCollection(element) ? element.sources.filter((source) => isElement(source)) : [];
}
