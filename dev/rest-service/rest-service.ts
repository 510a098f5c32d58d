import { XMLBuilder, XMLParser } from 'fast-xml-parser';
import type { ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { listen } from '../../scripts/serve.js';

type Trouble = (response: ServerResponse, answer: () => void) => void;

/** @param port any free one, when none is given */
export async function startRestService(port?: number) {
  const lists = new Map<string, unknown[]>();
  const troubles: Trouble[] = [];

  function list(name: string): unknown[] {
    const items = lists.get(name) ?? [];
    lists.set(name, items);
    return items;
  }

  async function serve(path: string, response: ServerResponse) {
    const { method } = response.req;
    const items = list(path.slice(1).replace(/\.xml$/, ''));
    if (method === 'POST') {
      items.push(readRecord(await text(response.req)));
    } else if (method === 'DELETE') {
      items.length = 0;
    }
    // Written now: an answer that is held back tells what was true when it was asked for.
    const isXml = path.endsWith('.xml');
    const body = isXml
      ? new XMLBuilder().build({ response: { items } })
      : JSON.stringify({ items });
    const answer = () => {
      if (method === 'GET') {
        response
          .writeHead(200, { 'content-type': `application/${isXml ? 'xml' : 'json'}` })
          .end(body);
      } else {
        response.writeHead(204).end();
      }
    };
    const trouble = method === 'OPTIONS' ? undefined : troubles.shift();
    if (trouble) trouble(response, answer);
    else answer();
  }

  const server = await listen((path, response) => {
    for (const allowed of ['origin', 'methods', 'headers']) {
      response.setHeader(`access-control-allow-${allowed}`, '*');
    }
    response.setHeader('cache-control', 'no-store');
    serve(path, response).catch((failure) => response.writeHead(400).end(String(failure)));
  }, port);

  return {
    ...server,
    list,
    failNext(status: number) {
      troubles.push((response) => response.writeHead(status).end());
    },
    /** In the middle of the answer: a browser repeats a request that got none at all. */
    cutNext() {
      troubles.push((response) => {
        response
          .writeHead(200, { 'content-length': 1000 })
          .write('{"items":[', () => response.destroy());
      });
    },
    /** Completes when the request has come, with the function that lets its answer go. */
    holdNext() {
      return new Promise<() => void>((resolve) => troubles.push((_, answer) => resolve(answer)));
    },
  };
}

function readRecord(body: string): unknown {
  return body.startsWith('<')
    ? new XMLParser({ parseTagValue: false }).parse(body).body
    : JSON.parse(body);
}
