export { type PracticeServer, startPracticeServer } from './practiceServer';
