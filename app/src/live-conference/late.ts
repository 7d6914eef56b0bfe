export { ConferenceStopTimeNotifierHost } from './end-time/ConferenceStopTimeNotifierHost';
export { createModeratorToolbar } from './toolbar/ModeratorToolbar';
