export { type CancelEnvelope, unwrapIpcResponse, wrapIpcResponse } from './cancelEnvelope';
export * from './channels';
export type { PageMessages, PageRequests, ShellEvents } from './channelTables';
export { inertShellApi } from './inertShellApi';
export type * from './payloads';
export type { ShellApi } from './shellApi';
export { CLIENT_VERSION } from './version';
