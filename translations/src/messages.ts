import { messageDescriptors, translationsActions } from './actions';
import { type DescriptorTable, mergeTexts } from './catalogue';
import { commandSearchMessages } from './commandSearch';
import { dateTimeMessagesDescriptors, translationsDateTime } from './dateTime';
import { errorsMessagesDescriptors, translationsErrors } from './errors';
import { featureTourMessagesDescriptors, featureTourTranslations } from './featureTour';
import type { MessageDescriptor } from './messageDescriptor';
import { navigationMessagesDescriptors, navigationTranslations } from './navigation';
import { settingsMessagesDescriptors, settingsTranslations } from './settings';
import { statisticsMessagesDescriptors, translationsStatistics } from './statistics';
import { termsMessagesDescriptors, termsTranslations } from './terms';

/** Every text of the page's screens and the shell's menus. The command palette has a table of its own. */
export const messagesDescriptors = {
  ...settingsMessagesDescriptors,
  ...messageDescriptors,
  ...statisticsMessagesDescriptors,
  ...termsMessagesDescriptors,
  ...navigationMessagesDescriptors,
  ...errorsMessagesDescriptors,
  ...dateTimeMessagesDescriptors,
  ...featureTourMessagesDescriptors,
};

/** The texts of `messagesDescriptors` and of the command palette in each language. */
export const locale = mergeTexts(
  commandSearchMessages,
  settingsTranslations,
  translationsActions,
  translationsStatistics,
  termsTranslations,
  navigationTranslations,
  translationsErrors,
  translationsDateTime,
  featureTourTranslations,
);

/** For keys that are built at run time or come from outside. */
export function getMessageDescriptor(
  key: string,
  descriptors: DescriptorTable = messagesDescriptors,
): MessageDescriptor | undefined {
  return Object.hasOwn(descriptors, key) ? descriptors[key] : undefined;
}
