/*
 * Sends the requests of a configured service method and exposes the answer as a tree of wrappers
 * that bindings and data feeds can follow. Users obtain a shared instance from `getProtocol`, and
 * `constructRequest` must have run before `load` can send anything. `load` numbers each request,
 * reports its progress to the client and writes good data into the root wrapper. Failures become
 * an `Outcome` instead of an exception, and the last `dispose` aborts whatever is still open.
 */
import { ArrayDataSource } from '../../core/binding/array-data-source';
import { ObjectWrapper } from '../../core/binding/object-wrapper';
import { PropertyWrapper } from '../../core/binding/property-wrapper';
import type { DataSchema, SchemaWrapper } from '../../core/binding/schema-wrapper';
import { PTAInjector } from '../../core/declaration/pta-injector';
import type { RestConfiguration } from '../../core/element-json/records';
import { isPlainRecord } from '../../core/utils/is-plain-record';
import { type DataProtocol, Protocol } from '../../runtime/interface-assets/protocol-registry';
import { type ParameterValue, RestRequest } from './rest-request';
import { decodeXml, readXml } from './xml';

/** The asset that gives a request its values and hears what becomes of it. */
export interface RestClient {
  readonly parameterValues: ReadonlyMap<string, ParameterValue>;
  requestStarted(): void;
  requestCompleted(): void;
  requestFailed(errorMessage: string, errorCode?: number): void;
}

/**
 * Undefined data is still a success: the service answered with an empty body.
 */
type Outcome = { data: unknown } | { errorMessage: string; errorCode?: number };

/**
 * Keyed by the id of the configuration, or by the configuration object itself where it has no id.
 */
const instances = new Map<number | object, RestProtocol>();

export function sendsData({ httpMethod }: RestConfiguration): boolean {
  return ['POST', 'PUT', 'DELETE', 'PATCH'].includes(httpMethod);
}

/** Sends the requests of one configuration, and keeps the last good answer in wrappers. */
@Protocol({
  name: 0,
  managerDelegate: (configuration) => RestProtocol.getProtocol(configuration as RestConfiguration),
})
export class RestProtocol implements DataProtocol {
  /** The one member of the root wrapper. */
  readonly responseName: string;

  readonly #root: ObjectWrapper;
  /**
   * Shared by all requests of this instance. Once aborted it stays so, and the instance cannot
   * send again.
   */
  readonly #end = new AbortController();
  #users = 0;
  #client: RestClient | undefined;
  #request: RestRequest | undefined;
  #sentRequests = 0;
  /** The number of the request whose answer the wrappers hold. */
  #shownRequest = 0;

  constructor(private readonly configuration: RestConfiguration) {
    // A sending method names its answer after itself; any other answer is called 'result'. Paths
    // and bindings start from this name.
    this.responseName = sendsData(configuration) ? configuration.methodName : 'result';
    const properties = { [this.responseName]: configuration.response ?? {} };
    this.#root = new ObjectWrapper(this, { type: 'object', properties });
    PTAInjector.injectAction(
      this.#root,
      'refresh',
      () => {
        this.refresh();
      },
      { displayName: 'Refresh', description: 'Refresh datas' },
    );
  }

  /** Each call is one more user, who ends with `dispose`. */
  static getProtocol(configuration: RestConfiguration): RestProtocol {
    const key = configuration.korvelId ?? configuration;
    // A known key returns the existing instance, so the configuration of the first user stays in
    // force for all who share it.
    const protocol = instances.get(key) ?? new RestProtocol(configuration);
    instances.set(key, protocol);
    protocol.#users++;
    return protocol;
  }

  getRootWrapper(): ObjectWrapper {
    return this.#root;
  }

  generateWrapper(schema: DataSchema = {}): SchemaWrapper {
    if (schema.type === 'array') {
      return new ArrayDataSource(this, schema);
    }
    return schema.type === 'object'
      ? new ObjectWrapper(this, schema)
      : new PropertyWrapper(this, schema);
  }

  /** Data feeds leave out the first step, which names the response. */
  getWrapper(path: string): unknown {
    // With the response name 'result', both '4/name' and 'result/4/name' lead to the member name
    // of row 4, and an empty path leads to the whole response. A step below a plain value gives
    // undefined.
    const steps = path.split('/').filter(Boolean);
    return (steps[0] === this.responseName ? steps : [this.responseName, ...steps]).reduce<unknown>(
      (wrapper, step) => {
        if (wrapper instanceof ArrayDataSource) {
          return wrapper.getWrapper(Number.parseInt(step, 10));
        }
        return wrapper instanceof ObjectWrapper ? wrapper.getMember(step) : undefined;
      },
      this.#root,
    );
  }

  constructRequest(client: RestClient): void {
    const isFirst = !this.#request;
    this.#client = client;
    // Built anew on each call, while the root action is injected only the first time, when the
    // names in the body are first known.
    this.#request = new RestRequest(this.configuration, client.parameterValues);
    if (isFirst) {
      PTAInjector.injectAction(
        this.#root,
        'korvelInternalSendMessage',
        (values: unknown) => {
          this.sendMessage(isPlainRecord(values) ? values : {});
        },
        { displayName: 'Send Message', description: 'Send message with body' },
        this.#request.bodyNames.map((name) => ({ name, displayName: name, type: String })),
      );
    }
  }

  refresh(): void {
    if (this.configuration.httpMethod === 'GET') {
      void this.load();
    }
  }

  sendMessage(values: Readonly<Record<string, unknown>>): void {
    // The values have to be in the request before `load` sends it.
    this.#request?.applyMessage(values);
    void this.load();
  }

  /** Completes with the response, or with nothing; it never fails. */
  async load(): Promise<unknown> {
    if (!this.#request) {
      return undefined;
    }
    const number = ++this.#sentRequests;
    this.#client?.requestStarted();
    // A lost connection or unreadable JSON rejects here and is turned into an outcome, so callers
    // may ignore the promise.
    const outcome = await this.#send(this.#request).catch((failure: unknown): Outcome => ({
      errorMessage: String(failure),
    }));
    // The abort itself arrives as a failure, and an answer may already have been read when the end
    // comes. Neither may reach the client or the released wrappers.
    if (this.#end.signal.aborted) {
      return undefined;
    }
    if ('errorMessage' in outcome) {
      this.#client?.requestFailed(outcome.errorMessage, outcome.errorCode);
      return undefined;
    }
    this.#client?.requestCompleted();
    // If GET requests 1 and 2 are open and 2 answers first, the later answer to 1 is reported and
    // returned but not shown, as 1 is less than 2. For other methods, the answer that arrives last
    // is shown.
    const isOvertaken = this.configuration.httpMethod === 'GET' && number < this.#shownRequest;
    // An empty answer leaves the previous data in the wrappers.
    if (outcome.data !== undefined && !isOvertaken) {
      this.#shownRequest = number;
      this.#root.update({ [this.responseName]: outcome.data });
    }
    return outcome.data;
  }

  dispose(): void {
    // Only the last user ends the instance; the others merely lower the count.
    if (--this.#users > 0) {
      return;
    }
    // Removed from the map so that a later user of the same key gets a new instance and not this
    // aborted one.
    instances.delete(this.configuration.korvelId ?? this.configuration);
    this.#end.abort();
    this.#request = undefined;
    this.#client = undefined;
    this.#root.release();
  }

  async #send({ url, options }: RestRequest): Promise<Outcome> {
    // The web view's cache would make a refresh wait behind an earlier request that hangs.
    const response = await fetch(url, { ...options, cache: 'no-store', signal: this.#end.signal });
    // The body of a refused request is not read; its status alone makes the failure.
    if (!response.ok) {
      return { errorMessage: response.statusText, errorCode: response.status };
    }
    const contentType = response.headers.get('content-type');
    // A missing content type gives undefined and not false, so such an answer is read as JSON. XML
    // is taken as bytes, because its encoding has to be settled before it becomes text.
    if (contentType?.includes('json') === false) {
      const bytes = new Uint8Array(await response.arrayBuffer());
      return { data: readXml(decodeXml(bytes, contentType), this.configuration.response) };
    }
    const text = await response.text();
    // JSON.parse would throw on an empty text, and a successful answer without content would count
    // as failed.
    return { data: text === '' ? undefined : JSON.parse(text) };
  }
}
