/*
 * Turns a REST configuration and a set of named values into the address and the fetch options of a
 * call. The constructor sorts the declared parameters into one map for each location, and the
 * getters compute their result from these maps at each read. A message writes into the same maps,
 * so it must be applied before the address and options are read. Whether a value came from outside
 * decides how strictly it is escaped in the address.
 */
import { ERestParameterLocation } from '../../core/element-json/enumerations';
import type { RestConfiguration } from '../../core/element-json/records';
import { isPresent } from '../../core/utils/is-present';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import { StringUtils } from '../../core/utils/string-utils';
import { writeJsonBody } from './json-body';
import { writeXml } from './xml';

export interface ParameterValue {
  value: unknown;
  /** Whether a binding or an action has brought it: it may be a visitor's text. */
  isFromOutside: boolean;
}

type ParameterMap = Map<string, ParameterValue>;

/**
 * Shared by all parameters without value. It must not be changed in place; a message puts a new
 * object into the map instead.
 */
const noValue: ParameterValue = { value: undefined, isFromOutside: false };

/** The values of one request, and the address and options that follow from them. */
export class RestRequest {
  readonly #headers: ParameterMap;
  readonly #query: ParameterMap;
  readonly #path: ParameterMap;
  readonly #body: ParameterMap;
  /**
   * Set by the first message and never reset. It only decides whether an address without query
   * parameters ends in a question mark.
   */
  #isMessage = false;

  constructor(
    private readonly configuration: RestConfiguration,
    values: ReadonlyMap<string, ParameterValue>,
  ) {
    // A declared parameter gets an entry even without a value, because the keys tell later which
    // names a message may fill. Values without a declared parameter are dropped.
    const collect = (place: ERestParameterLocation): ParameterMap =>
      new Map(
        configuration.parameters
          .filter(({ location }) => location === place)
          .map(({ name }) => [name, findValue(name, values)]),
      );
    this.#headers = collect(ERestParameterLocation.Header);
    this.#query = collect(ERestParameterLocation.Query);
    this.#path = collect(ERestParameterLocation.Path);
    this.#body = collect(ERestParameterLocation.Body);
  }

  get bodyNames(): string[] {
    return [...this.#body.keys()];
  }

  get url(): string {
    let url = `${this.configuration.host}/${this.configuration.endpoint}`;
    for (const [name, parameter] of this.#path) {
      const text = toPathText(parameter);
      // The test is on the text, so the number 0 is filled in as "0", while an empty or refused
      // value leaves the placeholder standing.
      if (text) {
        const escapedName = SanitizerUtils.escapeRegex(name);
        // Matches {Id} as well as {Id:string}, and fills the first match only. The function keeps
        // dollar signs in the value literal.
        url = url.replace(new RegExp(`\\{${escapedName}(:[\\w.]+)?\\}`), () => text);
      }
    }
    if (this.#isMessage && this.#query.size === 0) {
      return url;
    }
    const query = presentEntries(this.#query).map(
      ([name, parameter]) => `${name}=${toQueryText(parameter)}`,
    );
    return `${url}?${query.join('&')}`;
  }

  get options(): RequestInit {
    const method = this.configuration.httpMethod;
    const headers = presentEntries(this.#headers).map(([name, { value }]): [string, string] => [
      name,
      String(value),
    ]);
    // The body is left undefined for GET, since fetch throws when a GET request has one.
    return {
      method,
      headers,
      body: method === 'GET' ? undefined : this.#getFormattedBody(headers),
    };
  }

  /** Takes the values of the method action. They stay for later messages. */
  applyMessage(values: Readonly<Record<string, unknown>>): void {
    this.#isMessage = true;
    const maps = [this.#body, this.#path, this.#query, this.#headers];
    for (const [givenName, value] of Object.entries(values)) {
      // Candidates come with the capitalised name first, and for each name in the order body,
      // path, query, headers. A parameter that already has a value wins over an earlier one
      // without; otherwise the first candidate is taken, unless the given text is empty.
      const places = [StringUtils.toUpperCaseFirstChar(givenName), givenName].flatMap((name) =>
        maps.filter((map) => map.has(name)).map((map) => ({ map, name })),
      );
      // A service may take an empty text for "clear this field".
      const place =
        places.find(({ map, name }) => isPresent(map.get(name)?.value)) ??
        (value === '' ? undefined : places.at(0));
      // A missing value leaves the parameter as it was, so defaults and values of earlier messages
      // remain.
      if (isPresent(value)) {
        place?.map.set(place.name, { value, isFromOutside: true });
      }
    }
  }

  #getFormattedBody(headers: readonly [string, string][]): string {
    // Without a prototype, a parameter named "__proto__" becomes an ordinary key instead of
    // replacing the prototype.
    const values = Object.create(null) as Record<string, unknown>;
    for (const [name, { value }] of presentEntries(this.#body)) {
      values[name] = value;
    }
    const isXml =
      this.configuration.configurationProtocol === 'rest_xml' ||
      headers.some(
        ([name, value]) => name.toLowerCase() === 'content-type' && value.includes('xml'),
      );
    return isXml ? writeXml('body', values) : writeJsonBody(values, this.#body.keys());
  }
}

/** Stored properties may differ from their parameters in the first letter. */
function findValue(name: string, values: ReadonlyMap<string, ParameterValue>): ParameterValue {
  const own = values.get(name) ?? noValue;
  const other = values.get(StringUtils.toLowerCaseFirstChar(name)) ?? noValue;
  if (own.value) {
    return own;
  }
  // An own 0 or false counts only when the other spelling has no value. An own empty text always
  // gives way, so with no other value the parameter ends up without one.
  return (own.value === 0 || own.value === false) && !isPresent(other.value) ? own : other;
}

function presentEntries(map: ParameterMap): [string, ParameterValue][] {
  return [...map].filter(([, { value }]) => isPresent(value));
}

/**
 * encodeURI keeps characters with a meaning in addresses, so "R&D #1" first becomes "R&D%20#1".
 * From outside, "&" is escaped too and gives "R%26D%20%231"; a configured value may use it to add
 * further pairs, as in "1&b=#2".
 */
function toQueryText({ value, isFromOutside }: ParameterValue): string {
  return encodeURI(String(value)).replace(isFromOutside ? /[#&]/g : /#/g, encodeURIComponent);
}

/** A value from outside may hold several segments and escapes, but can't lead to another address. */
function toPathText({ value, isFromOutside }: ParameterValue): string {
  const text = String(value ?? '');
  if (!isFromOutside) {
    return text;
  }
  // Looks for "." and ".." as whole segments, also written as %2e, because URL parsing resolves
  // both forms. "a..b" passes.
  const hasDotSegment = text.split('/').some((segment) => /^(\.|%2e){1,2}$/i.test(segment));
  // The percent sign is kept so that existing escapes are not escaped twice. The flag u makes a
  // character beyond 16 bits match as a whole; encodeURIComponent would throw on half of one.
  return hasDotSegment ? '' : text.replace(/[^\w\-.~!$&'()*+,;=:@/%]/gu, encodeURIComponent);
}
