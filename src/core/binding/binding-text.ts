import { EBindingType } from '../element-json/enumerations';
import type { BindingConfiguration } from '../element-json/records';

/** The kind, the identifiers (the longest run of digits and "/" that a "/" closes) and the path. */
const pattern = /player:\/\/(experience|template|data|trigger)\/(?:([\d/]+)\/)?(.*)/;

/** The steps of a path. A "/" that belongs to a name is encoded. */
export function splitPath(path: string): string[] {
  const steps = path.split('/');
  return path.includes('%2F') ? steps.map((step) => step.replace(/%2F/g, '/')) : steps;
}

export function encodeStep(name: string): string {
  return name.replace(/\//g, '%2F');
}

/** Reads "player://<kind>/<identifiers>/<path>"; other texts give nothing. */
export function parseBindingText(text: string): BindingConfiguration | undefined {
  const [, kind, run, sourcePropertyPath] = pattern.exec(text) ?? [];
  if (kind === 'trigger') {
    return { bindingType: EBindingType.TriggerProperty, sourcePropertyPath };
  }
  if (!run) {
    return undefined;
  }
  const [first, second] = run.split('/').map((digits) => Number.parseInt(digits, 10));
  if (kind === 'experience') {
    return { bindingType: EBindingType.Absolute, sourceId: first, sourcePropertyPath };
  }
  const bindingType = kind === 'data' ? EBindingType.RelativeData : EBindingType.RelativeTemplate;
  return { bindingType, scopeId: first, sourceId: second, sourcePropertyPath };
}
