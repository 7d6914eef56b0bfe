export { CallMarks } from './callMarks';
export type * from './contracts';
export { callWhenConnected, handleDeepLink } from './deepLinks';
export { restartOnNewToken, runApplicationReactions } from './hooks/applicationReactions';
export { createMediaPlatform } from './hooks/mediaPlatform';
export { default as ringtoneUrl } from './hooks/ringtone.wav?url';
export { subscribeContentedStream } from './hooks/subscribeContentedStream';
export { createCallPredicates, createGetKindOfCall } from './placing/callKind';
export { CallRunner } from './placing/CallRunner';
export { createCallOrchestrator } from './placing/createCallOrchestrator';
export { hangUpAllCalls } from './placing/hangUpAllCalls';
export {
  defineToggleSessionCallRoutes,
  defineToggleStreamRoutes,
  defineToggleUserCallRoutes,
} from './routes/callRoutes';
