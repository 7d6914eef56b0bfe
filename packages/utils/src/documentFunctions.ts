/** Waits for one event anywhere in the document. The returned function gives up waiting. */
export function addOnceEventListener<Name extends keyof DocumentEventMap>(
  eventName: Name,
  handler: (event: DocumentEventMap[Name]) => void,
): () => void;
export function addOnceEventListener(eventName: string, handler: (event: Event) => void): () => void;
export function addOnceEventListener(eventName: string, handler: (event: Event) => void): () => void {
  // A listener of its own for each call, or the same handler added twice would be heard only once.
  const listener = (event: Event) => handler(event);
  document.addEventListener(eventName, listener, { once: true });
  return () => document.removeEventListener(eventName, listener);
}

export function addToBodyElement(element: Node): void {
  document.body.append(element);
}

export function createDocumentElement<Name extends keyof HTMLElementTagNameMap = 'div'>(
  tagName?: Name,
  attributes: Record<string, string> = {},
): HTMLElementTagNameMap[Name] {
  const element = document.createElement(tagName ?? 'div');
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  return element as HTMLElementTagNameMap[Name];
}

/** Dispatches on the window an event that carries `data`. */
export function dispatchWindowEvent(name: string, data?: unknown): void {
  window.dispatchEvent(Object.assign(new Event(name), { data }));
}
