export { chooseFromAccountMenu, openInterfaceSettings, readLog, reload, stopMinimizingOnClose } from './frame';
export { createOpener } from './createOpener';
export { type StartedClient, startClient } from './startClient';
export { followLinkAsGuest, meetIn, Person, signIn } from './people';
export { actAs, command, startServer } from './practice';
