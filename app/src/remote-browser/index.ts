export { createAddSurfoParticipantButton } from './form/AddSurfoParticipantButton';
export { RemoteBrowserButton } from './RemoteBrowserButton';
export { RemoteBrowserModal } from './RemoteBrowserModal';
