import type { CallHistoryItem } from '../../call-history';
import type { AutocompleteMatch } from './AutocompleteSource';

/** `hintText` continues what was typed; `associatedNumber` takes its place when the hint is accepted. */
export type Completion = { hintText: string; associatedNumber?: string };

export const NO_COMPLETION: Completion = { hintText: '' };

export function completeFromContact(
  { result, propertyValue }: AutocompleteMatch<{ readonly number: string }>,
  filter: string,
): Completion {
  return { hintText: propertyValue.slice(filter.length), associatedNumber: result.number };
}

/** An earlier call is completed with its server and its PIN, unless it is the address that is being typed. */
export function completeFromHistory(
  { result, propertyName, propertyValue }: AutocompleteMatch<CallHistoryItem>,
  filter: string,
  serverUrlUser: string | undefined,
): Completion {
  const numberWithPin = result.getNumberToCallWithPin({ serverUrlUser });
  const isAddress = propertyName === 'numberToCall' || propertyName === 'serverUrl';
  const hintBase = propertyName === 'number' && numberWithPin.startsWith(propertyValue) ? numberWithPin : propertyValue;
  return { hintText: hintBase.slice(filter.length), associatedNumber: isAddress ? propertyValue : numberWithPin };
}
