import { refuse, type CloudContext } from './tokens';

/** The JSON of a request. Ends it with 400 when that is unreadable, or lacks one of the members. */
export async function readBody<Body extends object>(
  { req }: CloudContext,
  ...required: (keyof Body & string)[]
): Promise<Body> {
  const body = await req.json<Body | null>().catch(() => null);
  if (typeof body !== 'object' || !body) return refuse(400, 'The body is no JSON record.');
  const missing = required.find((name) => body[name] === undefined);
  return missing ? refuse(400, `"${missing}" is missing.`) : body;
}
