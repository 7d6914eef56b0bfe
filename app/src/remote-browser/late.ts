export { AddSurfoParticipantDialog } from './form/AddSurfoParticipantDialog';
export { RemoteBrowserDialog } from './RemoteBrowserDialog';
