import { createCaptureRequest } from '../../media-devices';

type AudioRequest = { temporarySourceId: string };

/** The system's sound can be had only together with a picture, which is dropped. */
async function captureDesktopAudio({ temporarySourceId }: AudioRequest): Promise<MediaStream> {
  const desktop = { chromeMediaSource: 'desktop' };
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: { mandatory: desktop },
    video: { mandatory: { ...desktop, chromeMediaSourceId: temporarySourceId } },
  } as MediaStreamConstraints);
  for (const track of stream.getVideoTracks()) {
    track.stop();
    stream.removeTrack(track);
  }
  return stream;
}

/** A new request cancels the pending one. */
export class DesktopAudioRequester {
  private readonly capture = createCaptureRequest('DesktopAudioRequester', captureDesktopAudio);

  requestShare(request: AudioRequest): Promise<MediaStream> {
    return this.capture.request(request);
  }

  cancelRequest(): void {
    this.capture.cancelRequest();
  }
}
