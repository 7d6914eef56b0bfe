import type { ConferenceLink, Pin } from '../contracts';

/** Empty when there is none. */
export const toPinText = (pin: Pin): string => String(pin ?? '');

/** The link by which somebody joins. It carries the PIN of a closed conference. */
export function createConferenceUrl({ serverUrl, conference, pin, isOpenConference = false }: ConferenceLink): string {
  const query = new URLSearchParams({ conference });
  const pinText = toPinText(pin);
  if (pinText && !isOpenConference) query.set('pin', btoa(pinText));
  return `https://${serverUrl}/client?${query.toString()}`;
}
