const SECRETS = ['password', 'pin'];

/** An address as it may be shown, stored and compared. Page and worker have to come to the same text. */
export function withoutSecrets(address: string): string {
  const url = new URL(address);
  for (const name of SECRETS) if (url.searchParams.has(name)) url.searchParams.delete(name);
  return url.href;
}

export const withoutFragment = (address: string): string => address.replace(/#.*/s, '');
