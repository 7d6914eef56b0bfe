/** By the names of a route's parameters, without their "?". */
export type RouteParams = Readonly<Record<string, string | undefined>>;

// The first placeholder of a url begins inside a segment: "/contacts/edit-contact:uuid".
const PLACEHOLDER = /:(\w+)(\??)/g;
const PLACEHOLDER_OR_SPECIAL = /(\/?):(\w+)(\??)|[$()*+.?[\\\]^{|}]/g;

/**
 * Puts the values in the places of their names. An optional parameter without a value is left out, but keeps its empty
 * segment before one that has a value. A required one stays as it is.
 */
export function fillRouteUrl({ params, url }: { params: RouteParams; url: string }): string {
  const filled = url.replaceAll(PLACEHOLDER, (placeholder, name: string, optional: string) => {
    const value = params[name];
    // Half of a surrogate pair, as a name that was cut off may end with, can't be encoded.
    if (value) return encodeURIComponent(value.replaceAll(/\p{Surrogate}/gu, '\uFFFD'));
    return optional ? '' : placeholder;
  });
  return filled.replace(/(?<=[^/])\/+$/, '');
}

/** The decoded parameters when `path` is `url` or lies below it, else nothing. */
export function matchPath(url: string, path: string): RouteParams | undefined {
  const pattern = url.replaceAll(PLACEHOLDER_OR_SPECIAL, (special, slash: string, name?: string, optional?: string) => {
    if (name === undefined) return `\\${special}`;
    return optional ? `(?:${slash}(?<${name}>[^/]+)?)?` : `${slash}(?<${name}>[^/]+)`;
  });
  const match = new RegExp(`^${pattern}(?:/|$)`).exec(path);
  if (!match) return undefined;
  const found = Object.entries<string | undefined>(match.groups ?? {});
  return Object.fromEntries(found.flatMap(([name, value]) => (value ? [[name, decodeURIComponent(value)]] : [])));
}

export function pathnameToRouteUrl(path: string): string {
  return path.replace(/\/$/, '') || '/';
}
