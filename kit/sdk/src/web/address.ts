const SECRETS = ['password', 'pin'];

/** What it doesn't take out stays as it was written. */
export function withoutParameters(address: string, names: readonly string[]): string {
  const url = new URL(address);
  for (const name of names) if (url.searchParams.has(name)) url.searchParams.delete(name);
  return url.href;
}

/** An address as it may be shown, stored and compared. Page and worker have to come to the same text. */
export const withoutSecrets = (address: string): string => withoutParameters(address, SECRETS);

export const withoutFragment = (address: string): string => address.replace(/#.*/s, '');
