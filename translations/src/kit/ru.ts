/*
 * Russian wording that the application channel uses in place of, or in addition to, the shared
 * catalogues.
 */
import type { KitTexts } from './kitTexts';

/**
 * The block names must match those of the channel's English table, since `reword` uses them as
 * keys.
 */
export const ru = {
  settings: {
    autoPictureInPictureHint:
      'Автоматически показывать видео звонка или презентацию в отдельном окне, когда окно приложения свёрнуто или скрыто.',
  },
  actions: {
    recordingMicrophoneToFile: 'Запись микрофона в файл',
  },
  terms: {
    callWindowSettings: 'Окно во время звонка',
    autoPictureInPicture: 'Автоматически открывать картинку в картинке',
    authorizeInfo: 'С учётной записью сервера Pelora',
  },
  errors: {
    failedToCreateFile: 'Не удалось создать файл. Попробуйте выбрать для него другое место',
  },
} satisfies KitTexts;
