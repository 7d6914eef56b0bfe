export { defineReleaseNotes } from './defineReleaseNotes';
