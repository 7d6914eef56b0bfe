export * from './constants';
export { createSdkServiceChannel, type SdkServiceChannel, type ServiceChannelSdk } from './createSdkServiceChannel';
export { JsonRpcError, type JsonRpcPlatform } from './jsonRpc/JsonRpcClient';
export { ServiceChannel } from './ServiceChannel';
export { ServiceChannelError } from './ServiceChannelError';
