/** Finds what answers a path. Patterns are written like the keys of `Routes` and `SocketRoutes`. */
export class RouteTable<T> {
  readonly #entries: { segments: string[]; value: T }[] = [];

  constructor(tables: Readonly<Record<string, T>>[]) {
    const taken = new Set<string>();
    for (const [pattern, value] of tables.flatMap((table) => Object.entries(table))) {
      const segments = toSegments(pattern);
      // "GET /a/:b" and "GET /a/:c" both take the shape "GET /a/:", so patterns that differ only
      // in their names clash, while "GET /a/b" beside them does not.
      const shape = segments.map((segment) => (isName(segment) ? ':' : segment)).join('/');
      if (taken.has(shape)) throw new Error(`Two answers for ${pattern}`);
      taken.add(shape);
      this.#entries.push({ segments, value });
    }
    // Literal segments first, so that "/conference/new" wins over "/conference/:number".
    this.#entries.sort((a, b) => a.segments.filter(isName).length - b.segments.filter(isName).length);
  }

  find(path: string): { value: T; params: Record<string, string> } | undefined {
    const given = toSegments(path);
    for (const { segments, value } of this.#entries) {
      if (segments.length !== given.length) continue;
      // Compared before decoding: "a%2Fb" is still one segment here and becomes "a/b" only in the
      // params.
      if (!segments.every((segment, at) => isName(segment) || segment === given[at])) continue;
      const names = segments.flatMap((segment, at) => (isName(segment) ? [[segment.slice(1), given[at] ?? '']] : []));
      return { value, params: Object.fromEntries(names.map(([name, text = '']) => [name, decodeURIComponent(text)])) };
    }
    return undefined;
  }
}

const isName = (segment: string) => segment.startsWith(':');

/**
 * The method stays in the first segment: "GET /a/b/" gives "GET ", "a", "b". A path without a
 * method starts with an empty segment. Only one slash at the end is dropped.
 */
function toSegments(path: string): string[] {
  return path.replace(/\/$/, '').split('/');
}
