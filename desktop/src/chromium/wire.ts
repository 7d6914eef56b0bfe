// Values between shell and page. Both functions also run inside the page: each must stand alone, without a helper.

/** JSON that keeps bytes, and `undefined` in lists. Bytes for which `setAside` gives a number travel apart, under it. */
export function encodeValue(value: unknown, setAside?: (bytes: Uint8Array) => number | undefined): string {
  return JSON.stringify(value, function (this: Record<string, unknown>, key: string, changed: unknown) {
    const original = this[key];
    if (original === undefined && Array.isArray(this)) return { 'pelora:undefined': true };
    if (!(original instanceof Uint8Array)) return changed;
    const apart = setAside?.(original);
    if (apart !== undefined) return { 'pelora:apart': apart };
    if (typeof Buffer !== 'undefined') return { 'pelora:bytes': Buffer.from(original).toString('base64') };
    let text = '';
    for (let start = 0; start < original.length; start += 0x8000)
      text += String.fromCharCode(...original.subarray(start, start + 0x8000));
    return { 'pelora:bytes': btoa(text) };
  });
}

export function decodeValue(text: string, takeApart?: (key: unknown) => Uint8Array | undefined): unknown {
  const restore = (value: unknown): unknown => {
    if (typeof value !== 'object' || value === null) return value;
    if ('pelora:undefined' in value) return undefined;
    if (takeApart && 'pelora:apart' in value) return takeApart(value['pelora:apart']);
    if ('pelora:bytes' in value && typeof value['pelora:bytes'] === 'string') {
      const bytes = atob(value['pelora:bytes']);
      const result = new Uint8Array(bytes.length);
      for (let index = 0; index < bytes.length; index += 1) result[index] = bytes.charCodeAt(index);
      return result;
    }
    if (Array.isArray(value)) return value.map(restore);
    return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, restore(member)]));
  };
  return restore(JSON.parse(text));
}
