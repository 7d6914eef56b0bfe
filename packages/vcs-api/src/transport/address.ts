/** `serverUrl` is how the page names a server: host and perhaps port, without a scheme. */
export const toServerBaseUrl = (serverUrl: string) => `https://${serverUrl}`;

/** Fields of a query. Missing values are left out, null is sent as the text "null". */
export type QueryFields = Readonly<Record<string, unknown>>;

/**
 * Scheme and host as they stand in `url`. A missing host shows only here: read as a whole, "https:///api/v1" is a
 * request to a host named "api".
 */
export function readBaseAddress(url: string): string {
  return /^(?:[^:/?#]+:\/\/)?[^/?#]*/.exec(url)?.[0] ?? '';
}

/**
 * Puts values into the ":name" segments of a path. Each stays one segment: what people dial or find in a link can't
 * lead a request, with its token, to another path.
 */
export function fillPath(path: string, values: Readonly<Record<string, unknown>>): string {
  return path.replaceAll(/:(\w+)/g, (_, name: string) => {
    const value = String(values[name]);
    if (value === '.' || value === '..') throw new Error(`"${value}" can't name a ${name}`);
    return encodeURIComponent(value);
  });
}

/** "?a=1&b=2", or nothing when no field is left. A list in `repeated` gives one pair for each of its elements. */
export function toQuery(fields: QueryFields, repeated: readonly string[] = []): string {
  const pairs = Object.entries(fields).flatMap(([name, value]) =>
    Array.isArray(value) && repeated.includes(name) ? value.map((item: unknown) => [name, item]) : [[name, value]],
  );
  const sent = pairs.filter(([, value]) => value !== undefined).map(([name, value]) => [String(name), String(value)]);
  return sent.length ? `?${new URLSearchParams(sent).toString()}` : '';
}
