/*
 * Gives the Russian labels of the form that adds a participant by link, and the messages for input
 * it refuses.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * surfoParticipantAuto stays in Latin letters, and passes the check for untranslated texts because
 * it is one word. The limit of 130 characters is fixed in the message itself.
 */
export const ru = {
  addSurfoParticipantTitle: 'Добавить участника Surfo',
  surfoParticipantUri: 'Ссылка',
  surfoParticipantDescription: 'Описание',
  surfoParticipantSpeed: 'Скорость видеопотока',
  surfoParticipantResolution: 'Разрешение видеопотока',
  surfoParticipantFps: 'Частота кадров',
  surfoParticipantAuto: 'Auto',
  surfoParticipantInvalidUri: 'Введите ссылку, которая начинается с http:// или https://',
  surfoParticipantTitleMaxLength: 'Описание не должно быть длиннее 130 символов',
  surfoParticipantTitleForbiddenSymbol: 'Описание не должно содержать символ =',
  remoteBrowserSession: 'Сеанс',
  remoteBrowserAddress: 'Адрес',
  remoteBrowserForward: 'Вперёд',
  remoteBrowserReload: 'Обновить',
  remoteBrowserExpand: 'Развернуть',
  remoteBrowserReleaseKeys: 'Удерживайте Esc, чтобы вернуть клавиатуру',
} satisfies Texts<typeof en>;
