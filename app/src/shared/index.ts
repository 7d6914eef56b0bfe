// Actions and requests
export * from './actions/createToggleHandler';
export * from './actions/notificationCommands';
export * from './actions/runAction';
export * from './actions/ServerActionBase';
export * from './actions/tellOnce';
export * from './requests/createBoundServerApi';
export * from './requests/createSingleFlightRunner';
export * from './requests/pageRequests';
export * from './requests/prepareCall';
export * from './requests/PromiseSignalizator';
export * from './requests/whenAvailableToken';
export type { Notificator } from '@pelora/notifications';

// Texts
export * from './messages/describeFailure';
export * from './messages/formats';
export * from './messages/MessagesProvider';
export * from './messages/useDurationFormatter';

// Views
export * from './panels/AsideContent';
export * from './panels/SettingsScreen';
export * from './pictureInPicture/acceptPipMode';
export * from './pictureInPicture/PipToggleButton';
export * from './pictureInPicture/useActivatePip';
export * from './pictureInPicture/useAutoPictureInPictureTarget';
export * from './views/CompactFrame';
export * from './views/createLateView';
export * from './views/Dialog';
export * from './views/DialogFooter';
export * from './views/FormTextField';
export * from './views/useAccessToken';
export * from './views/useTimeToNotice';
export * from './views/VideoSelfView';

export * from './constantFunctions';
export * from './createAddressBookTreeNodes';
export * from './isSameNumber';
export * from './keyboardPriority';
export * from './resolveHasAvailableToStartChat';
export * from './saveFile';
export * from './watchSeconds';
