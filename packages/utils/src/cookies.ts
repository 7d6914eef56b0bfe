export type CookieAttributes = {
  /** A date, or seconds from now. */
  expires?: number | Date | string;
  [name: string]: string | number | Date | true | undefined;
};

/** The value as it is stored, still encoded. Nothing when several cookies have this name: it isn't known which holds. */
export function getCookie(name: string): string | undefined {
  const found = document.cookie.split('; ').filter((cookie) => cookie.startsWith(`${name}=`));
  return found.length === 1 ? found[0]?.slice(name.length + 1) : undefined;
}

function toAttributeText(name: string, value: string | number | Date | true): string {
  if (value === true) return `; ${name}`;
  if (name === 'expires' && typeof value === 'number' && value !== 0)
    return toAttributeText(name, new Date(Date.now() + value * 1000));
  return `; ${name}=${value instanceof Date ? value.toUTCString() : value}`;
}

/** Encodes the value. An attribute that is `true` is written as its bare name, say `secure`. */
export function setCookie(name: string, value: string, attributes: CookieAttributes = {}): void {
  const attributeTexts = Object.entries(attributes).map(([key, attribute]) =>
    attribute === undefined ? '' : toAttributeText(key, attribute),
  );
  document.cookie = `${name}=${encodeURIComponent(value)}${attributeTexts.join('')}`;
}

export function deleteCookie(name: string): void {
  setCookie(name, '', { expires: -1 });
}
