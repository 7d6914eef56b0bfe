/*
 * Both dialogs come through one dynamic import, and the module is evaluated once however many ask.
 */
import { createLateView } from '../shared';

const load = () => import('./late');

export const ConferenceSettingsModalInCall = createLateView(async () => (await load()).ConferenceSettingsModalInCall);
export const ConferenceSettingsModalWithParticipants = createLateView(
  async () => (await load()).ConferenceSettingsModalWithParticipants,
);
