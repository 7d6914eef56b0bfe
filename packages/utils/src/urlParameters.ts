/** A query parameter of the page's address. */
export function getParameter(name: string): string | null {
  return new URLSearchParams(window.location.search).get(name);
}

/**
 * Sets a query parameter of the page's address, or removes it when `value` is empty. The entry in the history is
 * replaced, and the address loses its fragment.
 */
export function changeParameter(name: string, value?: string | null): void {
  const parameters = new URLSearchParams(window.location.search);
  if (value) parameters.set(name, value);
  else parameters.delete(name);
  window.history.replaceState(window.history.state, '', `?${parameters}`);
}
