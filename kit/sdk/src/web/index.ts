// What a page in a browser tab needs beside the front door. The desktop loads none of it.
export { createActionOrchestratorsFromDocumentEvents } from '../keyboard';
export { createBuildConfiguration, getServerAddress } from '../page/buildConfiguration';
export { BUILD_VALUES } from '../page/buildValues';
export { ConnectionStateBox } from '../page/ConnectionStateBox';
export { createApplicationPage } from '../page/createApplicationPage';
export { followLanguage } from '../page/startDesktopPage';
export { readUrlConnectionParameters, URL_PARAMETER_NAMES, type UrlParameters } from '../preferences/urlParameters';
export { HOTKEYS } from '../stores';
export { declareSilent } from './activation/silentPages';
export { withoutParameters, withoutSecrets } from './address';
export { createWebPieces } from './createWebPieces';
export { createNetworkSource } from './modules/NetInfo';
export { createSystemNotifySender } from './notifications/createSystemNotifySender';
export { createPreferencesTransport } from './storage/createPreferencesTransport';
