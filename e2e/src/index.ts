export { answerShell } from './answerShell';
export { type StartedClient, startClient } from './startClient';
