export { defineSendCallUrlToClient, type MainWindowHolder } from './callLinks';
export { DeepLinkOrchestrator, SECRET_DEEP_LINK_EVENT } from './DeepLinkOrchestrator';
export { generateBaseString } from './generateBaseString';
export { defineIncomingLinks, maybeSendUrlToClient } from './incomingLinks';
export type { SecretCallbackData } from './links';
