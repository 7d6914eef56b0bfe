export { chooseFromAccountMenu, openInterfaceSettings, readLog, reload, stopMinimizingOnClose } from './frame';
export { type StartedClient, startClient } from './startClient';
export { followLinkAsGuest, meetIn, Person, signIn } from './people';
export { actAs, command, startServer } from './practice';
