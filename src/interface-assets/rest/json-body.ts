import { isPlainRecord } from '../../core/utils/is-plain-record';
import { isPresent } from '../../core/utils/is-present';

type Branch = Record<string, unknown>;

/** The points in the names nest the values, and whole numbers make lists: "items.0.id". */
export function writeJsonBody(
  values: Readonly<Record<string, unknown>>,
  names: Iterable<string>,
): string {
  let body = createBranch('');
  for (const name of names) {
    const steps = name.split('.');
    if (Object.keys(body).length === 0) {
      body = createBranch(steps[0]);
    }
    store(body, steps, values[name]);
  }
  return JSON.stringify(body);
}

function store(branch: Branch, [step, ...further]: string[], value: unknown): void {
  if (Array.isArray(branch) && !isIndex(step)) {
    return;
  }
  if (further.length === 0) {
    if (isPresent(value)) {
      branch[step] = readJson(value);
    }
    return;
  }
  const next = (branch[step] ??= createBranch(further[0]));
  if (typeof next === 'object') {
    store(next as Branch, further, value);
  }
}

/** Without prototype, so that no name leads out of the body. */
function createBranch(firstStep: string): Branch {
  return (isIndex(firstStep) ? [] : Object.create(null)) as Branch;
}

function isIndex(step: string): boolean {
  return /^\d+$/.test(step);
}

/** Authors send whole records as texts. Records are copied, since later names may lead into them. */
function readJson(value: unknown): unknown {
  const text = typeof value === 'object' ? JSON.stringify(value) : value;
  if (typeof text !== 'string' || !/[{[]/.test(text)) {
    return value;
  }
  try {
    return JSON.parse(text, (_, member: unknown) =>
      isPlainRecord(member) ? Object.assign(createBranch(''), member) : member,
    );
  } catch {
    return value;
  }
}
