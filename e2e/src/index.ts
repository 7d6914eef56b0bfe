export { chooseFromAccountMenu, openInterfaceSettings, readLog, reload, stopMinimizingOnClose } from './frame';
export { type StartedClient, startClient } from './startClient';
