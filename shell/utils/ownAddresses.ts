// Which addresses belong to the client's own page. `startUrl` is where that page is loaded from.

function parse(url: string): URL | undefined {
  return URL.canParse(url) ? new URL(url) : undefined;
}

/** The address has the page's origin. Files have none, so that any file passes for a page that is one. */
export function isTrustedOrigin(url: string, startUrl: string): boolean {
  const [target, start] = [parse(url), parse(startUrl)];
  if (!target || !start) return false;
  return start.protocol === 'file:' ? target.protocol === 'file:' : target.origin === start.origin;
}

/** The page may go there: to its own origin or, when it is a file, to the files of its folder. */
export function isAllowedNavigationURL(url: string, startUrl: string): boolean {
  const [target, start] = [parse(url), parse(startUrl)];
  if (!target || !start || target.protocol !== start.protocol) return false;
  if (start.protocol !== 'file:') return target.origin === start.origin;
  return target.pathname.startsWith(start.pathname.slice(0, start.pathname.lastIndexOf('/') + 1));
}
