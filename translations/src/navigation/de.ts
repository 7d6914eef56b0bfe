/*
 * Holds the German navigation labels under the ids of the English table, which is imported as a
 * type only and so adds nothing at run time.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

export const de = {
  navigationHome: 'Startseite',
  navigationProfile: 'Profil',
  navigationChat: 'Chat',
  navigationQuillo: 'Quillo',
  navigationCallHistory: 'Anrufliste',
  navigationParticipants: 'Teil\u00ADnehmer',
  navigationSettings: 'Einstel\u00ADlungen',
  navigationAudioChannels: 'Audio\u00ADkanäle',
  navigationContacts: 'Kon\u00ADtakte',
  navigationStreams: 'Übertra\u00ADgungen',
  navigationDialpad: 'Wählen',
  navigationPinCode: 'PIN',
  navigationDtmf: 'DTMF-Befehle',
} satisfies Texts<typeof en>;
