export { ReleaseNotesModalContent } from './ReleaseNotesModalContent';
