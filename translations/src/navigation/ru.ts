/*
 * Holds the Russian navigation labels under the ids of the English table, used only as a type to
 * check them.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

export const ru = {
  navigationHome: 'Главная',
  navigationProfile: 'Профиль',
  navigationChat: 'Чат',
  navigationQuillo: 'Quillo',
  navigationCallHistory: 'История звонков',
  navigationParticipants: 'Участ\u00ADники',
  navigationSettings: 'На\u00ADстрой\u00ADки',
  navigationAudioChannels: 'Аудиоканалы',
  navigationContacts: 'Кон\u00ADтак\u00ADты',
  navigationStreams: 'Трансляции',
  navigationDialpad: 'Набор',
  navigationPinCode: 'PIN-код',
  navigationDtmf: 'Команды DTMF',
} satisfies Texts<typeof en>;
