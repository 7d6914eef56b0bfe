export { createConnector } from './createConnector';
export { createRequest } from './createRequest';
export { FakeStream, FakeTrack, stubMediaStream } from './fakeMedia';
export { FakeServerCall } from './fakeServerCall';
