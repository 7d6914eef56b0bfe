export { AddFromContactsButton } from './bring-in/AddFromContactsButton';
export { ShareConferenceLinkField } from './bring-in/ShareConferenceLinkField';
export { useConferenceShareSettings } from './bring-in/useConferenceShareSettings';
export { FastCallDialog } from './fast-call/FastCallDialog';
