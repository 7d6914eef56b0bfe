/*
 * Turns capture options into a stream or a single track, with one request under way at a time. A
 * request passes through the cancelable requester, which builds the constraints and waits for the
 * browser within a time limit; `takeTrack` then picks the track or cleans up.
 */
import { CancelableRequest } from '@pelora/async';

import { createMediaStreamConstraints, type CaptureOptions } from './constraints';
import { getFirstVideoTrack, stopStreamTracks } from './tracks';
import { getUserMediaWithTimeout, type UserMediaOptions } from './userMedia';

type StreamRequest = { options?: UserMediaOptions; optionsConstraints?: CaptureOptions };

/** One capture at a time: the next request cancels the one before it, whose stream is stopped should it still come. */
export function createCancelableMediaStreamRequester(moduleName = 'createCancelableMediaStreamRequester') {
  return new CancelableRequest(
    ({ options, optionsConstraints = {} }: StreamRequest) =>
      getUserMediaWithTimeout(createMediaStreamConstraints(optionsConstraints), options),
    {
      moduleName,
      // A cancel rejects the caller's promise, but `basePromise`, the capture itself, goes on.
      // Without this its stream would keep the camera open with nobody to stop it. A capture that
      // fails later ends in the `catch`.
      afterCancelRequest(basePromise) {
        basePromise.then(stopStreamTracks).catch((error: unknown) => console.error('basePromise.then ~ error:', error));
      },
    },
  );
}

export type UserMediaRequest = { constraintOptions?: CaptureOptions; options?: UserMediaOptions };

/** Asks for camera and microphone, one request at a time. */
export class CancelableUserMediaRequester {
  private readonly requester = createCancelableMediaStreamRequester('CancelableUserMediaRequester');

  get requested(): boolean {
    return this.requester.requested;
  }

  request({ constraintOptions, options }: UserMediaRequest = {}): Promise<MediaStream> {
    return this.requester.request({ options, optionsConstraints: constraintOptions });
  }

  /**
   * Needs an `audioDeviceId` in `constraintOptions`: without one no sound is asked for and the
   * promise rejects.
   */
  async requestAudioTrack(request: UserMediaRequest): Promise<MediaStreamTrack> {
    const stream = await this.request(request);
    return takeTrack(stream, stream.getAudioTracks()[0]);
  }

  async requestVideoTrack(request: UserMediaRequest = {}): Promise<MediaStreamTrack> {
    const stream = await this.request(request);
    return takeTrack(stream, getFirstVideoTrack(stream));
  }

  cancelRequest(): void {
    this.requester.cancelRequest();
  }
}

async function takeTrack(stream: MediaStream, track: MediaStreamTrack | undefined): Promise<MediaStreamTrack> {
  if (track) return track;
  // Stopped before the error is thrown, because the caller gets only the error and could not stop
  // the stream.
  await stopStreamTracks(stream);
  throw new Error('The request asked for no track of this kind');
}
