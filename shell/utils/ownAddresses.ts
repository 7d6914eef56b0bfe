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

/** The address is the very one that the page was loaded from, whatever follows its "#". */
export function isStartAddress(url: string, startUrl: string): boolean {
  return url.replace(/#.*/s, '') === startUrl;
}

/** The address belongs to the page: it has its origin or, when the page is a file, lies in its folder. */
export function isAllowedNavigationURL(url: string, startUrl: string): boolean {
  const [target, start] = [parse(url), parse(startUrl)];
  if (!target || !start || target.protocol !== start.protocol) return false;
  if (start.protocol !== 'file:') return target.origin === start.origin;
  return target.pathname.startsWith(start.pathname.slice(0, start.pathname.lastIndexOf('/') + 1));
}
