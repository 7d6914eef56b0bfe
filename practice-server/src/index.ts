export { type PracticeServer, startPracticeServer } from './practiceServer';
export { findAccount } from './api/people';
