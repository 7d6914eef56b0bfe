/*
 * Holds the French navigation labels under the ids of the English table, which serves here as a
 * type and is not loaded.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

export const fr = {
  navigationHome: 'Accueil',
  navigationProfile: 'Profil',
  navigationChat: 'Chat',
  navigationQuillo: 'Quillo',
  navigationCallHistory: 'Historique des appels',
  navigationParticipants: 'Partici\u00ADpants',
  navigationSettings: 'Para\u00ADmètres',
  navigationAudioChannels: 'Canaux audio',
  navigationContacts: 'Contacts',
  navigationStreams: 'Diffu\u00ADsions',
  navigationDialpad: 'Clavier',
  navigationPinCode: 'Code PIN',
  navigationDtmf: 'Commandes DTMF',
} satisfies Texts<typeof en>;
