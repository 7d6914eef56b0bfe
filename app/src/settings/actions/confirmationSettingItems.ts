import { messagesDescriptors as texts } from '@pelora/translations';

const ENTRIES = [
  'confirmEndCall',
  'confirmHangUp',
  'confirmStartOutgoingCall',
  'confirmChangeLayout',
  'confirmRemoveConnectionProfile',
  'confirmLogout',
  'confirmClearHistory',
  'confirmClearChat',
  'confirmRemoveHistoryItem',
  'confirmRemoveContact',
  'confirmStopAndRemoveConference',
  'confirmStopConference',
  'confirmRemoveConference',
] as const;

/** The questions that can be switched off, each by its name in `notificator.confirms`. */
export const confirmationSettingItems = ENTRIES.map((entry) => ({
  entry,
  title: texts[`${entry}NotificationItem`],
  hint: texts[`${entry}Hint`],
}));
