import { type Locale, LOCALES } from '@pelora/translations';

import { useLocale } from './TranslationsContext';

type Labels = {
  /** What a button does that mutes the microphone while it is held. */
  mute: string;
  /** The Space key. */
  space: string;
  /** What empties a field. */
  clear: string;
  enlargePanel: string;
  shrinkPanel: string;
  /** The handle that seeks in a video. */
  playbackPosition: string;
  /** The position before in a history, the one after, and the beginning. */
  back: string;
  forward: string;
  home: string;
  previousMonth: string;
  nextMonth: string;
  /** The menu of what can be done with a row. */
  actions: string;
};

const labelsOf: Record<Locale, Labels> = {
  en: {
    mute: 'Mute',
    space: 'Space',
    clear: 'Clear',
    enlargePanel: 'Enlarge panel',
    shrinkPanel: 'Shrink panel',
    playbackPosition: 'Playback position',
    back: 'Back',
    forward: 'Forward',
    home: 'Home',
    previousMonth: 'Previous month',
    nextMonth: 'Next month',
    actions: 'Actions',
  },
  ru: {
    mute: 'Выключить микрофон',
    space: 'Пробел',
    clear: 'Очистить',
    enlargePanel: 'Увеличить панель',
    shrinkPanel: 'Уменьшить панель',
    playbackPosition: 'Позиция воспроизведения',
    back: 'Назад',
    forward: 'Вперёд',
    home: 'В начало',
    previousMonth: 'Предыдущий месяц',
    nextMonth: 'Следующий месяц',
    actions: 'Действия',
  },
  de: {
    mute: 'Mikrofon ausschalten',
    space: 'Leertaste',
    clear: 'Leeren',
    enlargePanel: 'Bereich vergrößern',
    shrinkPanel: 'Bereich verkleinern',
    playbackPosition: 'Wiedergabeposition',
    back: 'Zurück',
    forward: 'Vorwärts',
    home: 'Zum Anfang',
    previousMonth: 'Voriger Monat',
    nextMonth: 'Nächster Monat',
    actions: 'Aktionen',
  },
  fr: {
    mute: 'Désactiver le micro',
    space: 'Espace',
    clear: 'Effacer',
    enlargePanel: 'Agrandir le panneau',
    shrinkPanel: 'Réduire le panneau',
    playbackPosition: 'Position de lecture',
    back: 'Précédent',
    forward: 'Suivant',
    home: 'Accueil',
    previousMonth: 'Mois précédent',
    nextMonth: 'Mois suivant',
    actions: 'Actions',
  },
  es: {
    mute: 'Desactivar el micrófono',
    space: 'Espacio',
    clear: 'Borrar',
    enlargePanel: 'Ampliar panel',
    shrinkPanel: 'Reducir panel',
    playbackPosition: 'Posición de reproducción',
    back: 'Atrás',
    forward: 'Adelante',
    home: 'Inicio',
    previousMonth: 'Mes anterior',
    nextMonth: 'Mes siguiente',
    actions: 'Acciones',
  },
  'vi-VN': {
    mute: 'Tắt micrô',
    space: 'Phím cách',
    clear: 'Xóa',
    enlargePanel: 'Phóng to bảng',
    shrinkPanel: 'Thu nhỏ bảng',
    playbackPosition: 'Vị trí phát',
    back: 'Quay lại',
    forward: 'Tiến tới',
    home: 'Trang đầu',
    previousMonth: 'Tháng trước',
    nextMonth: 'Tháng sau',
    actions: 'Thao tác',
  },
  zh: {
    mute: '关闭麦克风',
    space: '空格键',
    clear: '清除',
    enlargePanel: '放大面板',
    shrinkPanel: '缩小面板',
    playbackPosition: '播放位置',
    back: '后退',
    forward: '前进',
    home: '首页',
    previousMonth: '上个月',
    nextMonth: '下个月',
    actions: '操作',
  },
};

/** What the components themselves call keys and buttons, in the language of the page. */
export function useLabels(): Labels {
  const locale = useLocale();
  return labelsOf[LOCALES.find((known) => known === locale) ?? 'en'];
}
