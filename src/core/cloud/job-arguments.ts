export type JobArguments = Record<string, string | boolean>;

/** Reads the arguments of an agent job, such as "id=42&force=true". */
export function parseJobArgumentsString(text?: string | null): JobArguments | undefined {
  if (!text) {
    return undefined;
  }
  // Without prototype, for the names come from outside.
  const values = Object.create(null) as JobArguments;
  for (const piece of text.split('&')) {
    const [name, value = ''] = piece.split('=').map(decodeURIComponent);
    values[name] = parseValue(value);
  }
  return values;
}

function parseValue(value: string): string | boolean {
  const lowerCase = value.toLowerCase();
  return lowerCase === 'true' || lowerCase === 'false' ? lowerCase === 'true' : value;
}
