export { BROWSER_LOST, runOnChromium, type ChromiumHostOptions } from './chromium/host';
export { type BusObject, connectToBus, type DesktopBus, findSessionBus } from './desktopBus/bus';
export * from './platform';
