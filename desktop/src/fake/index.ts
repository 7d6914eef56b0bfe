export { FakeApplication, type FakeApplicationOptions } from './fakeApplication';
export { FakePage, FakeSession } from './fakePage';
export { FakePlatform, type FakePlatformOptions } from './fakePlatform';
export { FakeNotification, FakePower, FakeProbeSession, FakeTray } from './fakeServices';
export { FakeWindow } from './fakeWindow';
export { Recorder, type RecordedCall } from './recorder';
export { PracticeDesktop, type TrayEntry } from './practiceDesktop';
