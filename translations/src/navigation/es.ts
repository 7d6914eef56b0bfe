/*
 * Holds the Spanish navigation labels under the ids of the English table, whose type checks them
 * without its texts being loaded.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

export const es = {
  navigationHome: 'Inicio',
  navigationProfile: 'Perfil',
  navigationChat: 'Chat',
  navigationQuillo: 'Quillo',
  navigationCallHistory: 'Historial de llamadas',
  navigationParticipants: 'Partici\u00ADpantes',
  navigationSettings: 'Ajustes',
  navigationAudioChannels: 'Canales de audio',
  navigationContacts: 'Contactos',
  navigationStreams: 'Transmi\u00ADsiones',
  navigationDialpad: 'Marcar',
  navigationPinCode: 'PIN',
  navigationDtmf: 'Comandos DTMF',
} satisfies Texts<typeof en>;
