import type { MenuItem } from '@pelora/desktop';
import { type Locale, type MessageDescriptor, messagesDescriptors } from '@pelora/translations';

import type { OsInfo } from '../../utils/osInfo';

/** In the order of the menu. */
const LANGUAGES: readonly Locale[] = ['en', 'ru', 'de', 'fr', 'es', 'zh', 'vi-VN'];

const LANGUAGES_DESCRIPTORS: Record<Locale, MessageDescriptor> = {
  en: messagesDescriptors.english,
  ru: messagesDescriptors.russian,
  de: messagesDescriptors.german,
  fr: messagesDescriptors.french,
  es: messagesDescriptors.spanish,
  zh: messagesDescriptors.chinese,
  'vi-VN': messagesDescriptors.vietnamese,
};

export interface MenuTranslations {
  getLocale: () => string;
  setLocale: (locale: string) => void;
  formatMessage: (descriptor: MessageDescriptor) => string;
}

/** What the menus show and what their items do. */
export interface MenuSources {
  osInfo: Pick<OsInfo, 'isMac'>;
  translations: MenuTranslations;
  showWindow: () => void;
  hideWindow: () => void;
  /** The window is on the screen and not minimised. */
  isShowingWindow: () => boolean;
  /** Asks the page, which may ask the user. */
  quitAppRequested: () => void;
  showReleaseNotes?: () => void;
  /** Absent without an updater. Called for each menu that is built. */
  createUpdatesMenu?: () => MenuItem;
}

/** The items that the menus share, in the language of this moment. */
export function createMenuItems(sources: MenuSources) {
  const { osInfo, translations, isShowingWindow, showWindow, hideWindow, quitAppRequested, showReleaseNotes } = sources;
  const { formatMessage } = translations;
  const locale = translations.getLocale();

  const language: MenuItem = {
    label: formatMessage(messagesDescriptors.language),
    submenu: LANGUAGES.map((code) => ({
      type: 'radio',
      label: formatMessage(LANGUAGES_DESCRIPTORS[code]),
      checked: code === locale,
      click: () => translations.setLocale(code),
    })),
  };
  const quit = formatMessage(messagesDescriptors.quit);
  return {
    windowToggle: {
      label: formatMessage(isShowingWindow() ? messagesDescriptors.minify : messagesDescriptors.restore),
      click: () => (isShowingWindow() ? hideWindow() : showWindow()),
    },
    settings: {
      label: formatMessage(messagesDescriptors.settings),
      submenu: [language, ...(sources.createUpdatesMenu ? [sources.createUpdatesMenu()] : [])],
    },
    quit: osInfo.isMac ? { role: 'quit', label: quit } : { label: quit, click: quitAppRequested },
    releaseNotes: showReleaseNotes && {
      label: formatMessage(messagesDescriptors.releaseNotes),
      click: showReleaseNotes,
    },
    separator: { type: 'separator' },
  } satisfies Record<string, MenuItem | undefined>;
}

/** The platform does what these say. */
export function createEditItems(formatMessage: MenuTranslations['formatMessage']) {
  return {
    cut: { role: 'cut', label: formatMessage(messagesDescriptors.cut) },
    copy: { role: 'copy', label: formatMessage(messagesDescriptors.copy) },
    paste: { role: 'paste', label: formatMessage(messagesDescriptors.paste) },
    selectAll: { role: 'selectAll', label: formatMessage(messagesDescriptors.selectAll) },
  } satisfies Record<string, MenuItem>;
}
