/*
 * Reads, changes and writes an address together with its header parameters. Text enters through
 * parse, which accepts it only when the reader gets to its very end, and leaves through toString.
 * Parameter names are stored in lower case, so setters and lookups agree whatever letters the
 * caller uses.
 */
import { emptyUriParts, quote, readAddress, type AddressParts, type Parameters } from './syntax';
import { URI, type UriParameters } from './uri';

/** A peer as From, To, Contact and their like name it: address, display name and parameters of the header. */
export class NameAddrHeader {
  #parameters: Parameters = new Map();

  constructor(
    public uri: URI,
    public display_name?: string,
    parameters: UriParameters = {},
  ) {
    for (const [name, value] of Object.entries(parameters)) this.setParam(name, value);
  }

  static parse(text: string): NameAddrHeader | undefined {
    const parts: AddressParts = { display_name: undefined, uri: emptyUriParts(), parameters: new Map() };
    if (readAddress(text, 0, parts) !== text.length) return undefined;
    const header = new NameAddrHeader(URI.fromParts(parts.uri), parts.display_name);
    // The map is taken over as it is, without setParam's lowering of names, so its keys must
    // already be in lower case for getParam to find them.
    header.#parameters = parts.parameters;
    return header;
  }

  /** Null for a parameter without value. */
  getParam(name: string): string | null | undefined {
    return this.#parameters.get(name.toLowerCase());
  }

  hasParam(name: string): boolean {
    return this.#parameters.has(name.toLowerCase());
  }

  setParam(name: string, value: string | number | null = null): void {
    this.#parameters.set(name.toLowerCase(), value === null ? null : String(value));
  }

  clone(): NameAddrHeader {
    const copy = new NameAddrHeader(this.uri.clone(), this.display_name);
    // The values are strings or null, so copying the map alone separates the two headers.
    copy.#parameters = new Map(this.#parameters);
    return copy;
  }

  toString(): string {
    const name = this.display_name ? `${quote(this.display_name)} ` : '';
    const parameters = Array.from(this.#parameters, ([key, value]) =>
      value === null ? `;${key}` : `;${key}=${isPlain(value) ? value : quote(value)}`,
    );
    return `${name}<${this.uri.toString()}>${parameters.join('')}`;
  }
}

function isPlain(value: string): boolean {
  // An empty value doesn't match either, so it goes through quote and not bare after the equals
  // sign.
  return /^[\w\-.!%*+`'~:[\]]+$/.test(value);
}
