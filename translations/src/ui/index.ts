/*
 * Joins the text groups of the ui channel into one set of descriptors and one set of catalogues,
 * and passes on what each group exports. A new group has to be added to the exports, to the
 * descriptors and to the catalogues, or its texts are known in one place and absent in another.
 */
import { mergeTexts } from '../catalogue';
import { uiActionsMessagesDescriptors, uiActionsTranslations } from './actions';
import { uiErrorsMessagesDescriptors, uiErrorsTranslations } from './errors';
import { mediaSettingsMessagesDescriptors, mediaSettingsTranslations } from './mediaSettings';
import { moderationMessagesDescriptors, moderationTranslations } from './moderation';
import { surfoParticipantMessagesDescriptors, surfoParticipantTranslations } from './surfoParticipant';
import { uiTermsMessagesDescriptors, uiTermsTranslations } from './terms';

export * from './actions';
export * from './errors';
export * from './mediaSettings';
export * from './moderation';
export * from './surfoParticipant';
export * from './terms';

/** Every text of the ui channel, through which the component library and the forms speak. */
export const uiMessagesDescriptors = {
  ...surfoParticipantMessagesDescriptors,
  ...uiActionsMessagesDescriptors,
  ...uiTermsMessagesDescriptors,
  ...uiErrorsMessagesDescriptors,
  ...moderationMessagesDescriptors,
  ...mediaSettingsMessagesDescriptors,
};

/**
 * Takes the same groups as the descriptors above; texts.test.ts checks the result as the table
 * "ui".
 */
export const uiCatalogs = mergeTexts(
  surfoParticipantTranslations,
  uiActionsTranslations,
  uiTermsTranslations,
  uiErrorsTranslations,
  moderationTranslations,
  mediaSettingsTranslations,
);
