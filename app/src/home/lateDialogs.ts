/*
 * Wraps the four modals of ./late in views that reach them through a dynamic import, so importing
 * from here doesn't load them statically.
 */
import { createLateView } from '../shared';

/**
 * Repeated calls get the same module, since the runtime keeps what it has once imported.
 */
const load = () => import('./late');

export const ConferenceInformationModal = createLateView(async () => (await load()).ConferenceInformationModal);
export const ListedConferenceSettingsModal = createLateView(async () => (await load()).ListedConferenceSettingsModal);
export const ConferenceScheduledModal = createLateView(async () => (await load()).ConferenceScheduledModal);
export const SchedulingConferenceModal = createLateView(async () => (await load()).SchedulingConferenceModal);
