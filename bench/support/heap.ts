import type { Page } from 'playwright-core';

interface Snapshot {
  snapshot: { meta: { node_fields: string[]; node_types: [string[]] } };
  nodes: number[];
  strings: string[];
}

/** The engine's own: compiled code grows for as long as functions get hot, and is no leak. */
const engineTypes = new Set(['code', 'hidden', 'native', 'object shape', 'synthetic']);

/** The bytes of what scripts hold after a collection, by kind of object. */
export async function weighScriptData(page: Page): Promise<Map<string, number>> {
  const session = await page.context().newCDPSession(page);
  const chunks: string[] = [];
  session.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => chunks.push(chunk));
  await session.send('HeapProfiler.takeHeapSnapshot');
  await session.detach();
  const { snapshot, nodes, strings }: Snapshot = JSON.parse(chunks.join(''));
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [typeAt, nameAt, sizeAt] = ['type', 'name', 'self_size'].map((name) =>
    fields.indexOf(name),
  );
  const bytes = new Map<string, number>();
  for (let node = 0; node < nodes.length; node += fields.length) {
    const type = types[0][nodes[node + typeAt]];
    if (engineTypes.has(type)) continue;
    // The name of a scope ends in its number.
    const kind = type === 'object' ? strings[nodes[node + nameAt]].split(' @')[0] : `(${type})`;
    bytes.set(kind, (bytes.get(kind) ?? 0) + nodes[node + sizeAt]);
  }
  return bytes;
}
