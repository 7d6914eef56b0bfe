export {
  createAutoConnectPort,
  createSessionConfiguration,
  createUserConfiguration,
} from './adapters/connectionConfigurations';
export { createOwnName, type OwnName } from './adapters/createOwnName';
export { resolveConnectionFactory, type ConnectionFactory } from './adapters/resolveConnectionFactory';
export { audioChannelEvents } from './audioChannels/audioChannelEvents';
export type * from './contracts';
export type * from './ports';
export {
  createRemoteBrowserController,
  type KeyModifier,
  type RemoteBrowserController,
  type RemoteKey,
} from './remoteBrowser/RemoteBrowserController';
export { ABORTED_ERROR_MESSAGE, type RemoteBrowserSignalingApi } from './remoteBrowser/WebRTCConnection';
