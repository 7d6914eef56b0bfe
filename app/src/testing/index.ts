export { emptyStorage } from './emptyStorage';
export { practiceProfile, SELF_SIGNED, storeProfiles, waitForContacts, waitUntilSignedIn } from './signIn';
export { IN_WORKSPACE, startTestPage, type TestPage, type TestPageOptions } from './startTestPage';
export { startQuietPage } from './startQuietPage';
export { waitUntilRegistered, watchSip } from './watchSip';
export { actAs, hangUp, placeCall, shownMessages, startCallPage, type CallPage } from './calls';
export { findAccessibilityFaults } from './findAccessibilityFaults';
export { holdClock } from './holdClock';
