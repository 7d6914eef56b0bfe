export { createConnector } from './createConnector';
export { FakeStream, FakeTrack, stubMediaStream } from './fakeMedia';
export { FakeServerCall } from './fakeServerCall';
