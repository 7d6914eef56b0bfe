import { URL_PARAMETER_NAMES, withoutParameters, withoutSecrets, type UrlParameters } from '@pelora/sdk/web';

export type AddressParameters = UrlParameters & { pin?: string };

/**
 * Reads what the address says, and takes password and PIN out of it: from there they would be stored and passed on. The PIN
 * stays with the tab for a reload, since a guest has never seen it.
 */
export function takeAddress(): AddressParameters {
  const parameters = new URLSearchParams(location.search);
  const pin = parameters.get('pin') ?? (history.state as AddressParameters | null)?.pin;
  history.replaceState({ pin }, '', withoutSecrets(location.href));
  return { ...Object.fromEntries(URL_PARAMETER_NAMES.map((name) => [name, parameters.get(name) ?? undefined])), pin };
}

/** For what the user has changed since: the next load would put the address's value in its place. */
export const removeFromAddress = (name: keyof AddressParameters): void =>
  history.replaceState(history.state, '', withoutParameters(location.href, [name]));
