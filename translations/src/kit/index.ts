/*
 * Assembles the descriptors and texts of the application channel from the package's catalogues.
 * For each catalogue the descriptors are settled first, because `reword` then uses their ids to
 * decide which texts go along. Catalogues without changes are passed on as they are. At the end
 * everything is joined into one descriptor table and one text table per locale.
 */
import { messageDescriptors, translationsActions } from '../actions';
import { type DescriptorTable, forEachLocale, mergeTexts, type TextTable } from '../catalogue';
import { dateTimeMessagesDescriptors, translationsDateTime } from '../dateTime';
import { errorsMessagesDescriptors, translationsErrors } from '../errors';
import { featureTourMessagesDescriptors, featureTourTranslations } from '../featureTour';
import { navigationMessagesDescriptors, navigationTranslations } from '../navigation';
import { settingsMessagesDescriptors, settingsTranslations } from '../settings';
import { statisticsMessagesDescriptors, translationsStatistics } from '../statistics';
import { termsMessagesDescriptors, termsTranslations } from '../terms';
import { uiErrorsMessagesDescriptors, uiErrorsTranslations } from '../ui/errors';
import { de } from './de';
import { en } from './en';
import { es } from './es';
import { fr } from './fr';
import { ru } from './ru';
import { viVN } from './vi-VN';
import { zh } from './zh';

// The application channel carries toasts, confirmations and the export of notifications. It has the package's
// catalogues, less a few ids that only screens show, and words some texts in its own way.

const ownTexts = { en, 'vi-VN': viVN, ru, de, fr, es, zh };

/**
 * Returns a copy of `table` less `keys` and leaves the original untouched. `Key extends keyof
 * Table` makes a misspelt or since removed key a compile error.
 */
function without<Table extends DescriptorTable, Key extends keyof Table>(table: Table, ...keys: Key[]) {
  // `some` with `===` compares the plain string key with the narrower `Key` type, which `includes`
  // on `keys` would not accept.
  const wanted = Object.entries(table).filter(([key]) => !keys.some((unwanted) => unwanted === key));
  // `Object.fromEntries` forgets the key names, so the cast restores them for callers that read
  // single descriptors.
  return Object.fromEntries(wanted) as Omit<Table, Key>;
}

/** The texts that belong to `descriptors`, taken from `texts` unless the channel has words of its own. */
function reword(descriptors: DescriptorTable, catalogue: keyof typeof en, texts: TextTable): TextTable {
  // Runs per locale, so a language can reword an id that the others leave alone, as Chinese does
  // with `edit`.
  return forEachLocale((locale) => {
    // Texts are matched by the descriptor's `id`, not by its key in the table.
    const ids = new Set(Object.values(descriptors).map(({ id }) => id));
    // The channel's own texts are spread last so that they win: for `zh`, `edit` becomes "修改"
    // whatever the shared catalogue says.
    const all: Record<string, string> = { ...texts[locale], ...ownTexts[locale][catalogue] };
    // Drops texts without a descriptor, the channel's own included. A new id therefore needs a
    // descriptor as well as a wording.
    return Object.fromEntries(Object.entries(all).filter(([id]) => ids.has(id)));
  });
}

/**
 * `reword` reads these ids next, so leaving out a descriptor here also removes its text in every
 * locale.
 */
export const kitSettingsMessagesDescriptors = without(
  settingsMessagesDescriptors,
  'autoPictureInPictureAlwaysHint',
  'autoPictureInPictureNeverHint',
  'autoPictureInPicturePresentingHint',
);
export const kitSettingsTranslations = reword(kitSettingsMessagesDescriptors, 'settings', settingsTranslations);

/**
 * `recordingMicrophoneToFile` is written out by hand because its wording is the channel's own;
 * without this entry `reword` would filter the text out.
 */
export const kitActionsMessagesDescriptors = {
  ...without(messageDescriptors, 'featureTourHelp'),
  featureTourUnavailable: featureTourMessagesDescriptors.featureTourUnavailable,
  recordingMicrophoneToFile: { id: 'recordingMicrophoneToFile' },
};
/**
 * The feature tour texts are merged in for `featureTourUnavailable`; the filter in `reword`
 * discards those without a descriptor here.
 */
export const kitActionsTranslations = reword(
  kitActionsMessagesDescriptors,
  'actions',
  mergeTexts(featureTourTranslations, translationsActions),
);

export const kitStatisticsMessagesDescriptors = statisticsMessagesDescriptors;
export const kitStatisticsTranslations = translationsStatistics;

export const kitTermsMessagesDescriptors = without(
  termsMessagesDescriptors,
  'always',
  'whenPresenting',
  'never',
  'screensAndWindows',
  'linkToJoin',
  'conferenceScheduled',
);
export const kitTermsTranslations = reword(kitTermsMessagesDescriptors, 'terms', termsTranslations);

export const kitNavigationMessagesDescriptors = navigationMessagesDescriptors;
export const kitNavigationTranslations = navigationTranslations;

/**
 * Two additions to the shared errors: one worded by the channel itself, one borrowed from the
 * errors of the interface.
 */
export const kitErrorsMessagesDescriptors = {
  ...errorsMessagesDescriptors,
  failedToCreateFile: { id: 'failedToCreateFile' },
  serverCertificateOutOfDate: uiErrorsMessagesDescriptors.serverCertificateOutOfDate,
};
/**
 * The text of `serverCertificateOutOfDate` comes from `uiErrorsTranslations`, hence the merge
 * before the filter.
 */
export const kitErrorsTranslations = reword(
  kitErrorsMessagesDescriptors,
  'errors',
  mergeTexts(uiErrorsTranslations, translationsErrors),
);

export const kitDateTimeMessagesDescriptors = dateTimeMessagesDescriptors;
export const kitDateTimeTranslations = translationsDateTime;

/**
 * Keys share one flat namespace here: if two catalogues use the same key, the later spread wins.
 */
export const applicationMessagesDescriptors = {
  ...kitSettingsMessagesDescriptors,
  ...kitActionsMessagesDescriptors,
  ...kitStatisticsMessagesDescriptors,
  ...kitTermsMessagesDescriptors,
  ...kitNavigationMessagesDescriptors,
  ...kitErrorsMessagesDescriptors,
  ...kitDateTimeMessagesDescriptors,
};

/**
 * Takes the same catalogues as `applicationMessagesDescriptors`; one added there has to be added
 * here too, or its ids have no text.
 */
export const catalogs = mergeTexts(
  kitSettingsTranslations,
  kitActionsTranslations,
  kitStatisticsTranslations,
  kitTermsTranslations,
  kitNavigationTranslations,
  kitErrorsTranslations,
  kitDateTimeTranslations,
);
