/*
 * Keeps the user's video slot filled with a capture of the selected screen source. The selection
 * is derived from the store, requested through the facade, and its track is put into the slot on
 * success. A failure marks the slot as failed and is reported, and a release cancels the request
 * and empties the slot. A track that arrives but is not held by the slot in the end is discarded.
 */
import { runInAction } from 'mobx';

import { SelectionReaction, type SelectionResult } from '@pelora/framework';
import {
  FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID,
  resolveRequestVideoTrack,
  type VideoRequestData,
} from '@pelora/requester-mediastream';

import { getTrackResolutions } from '../devices/resolutions';
import type { MediaContext } from '../store/context';
import { discardTrack } from '../user-media/TrackSlot';
import { ScreenShareApiFacade } from './ScreenShareApiFacade';

const SCREEN_SOURCE_REQUEST_DELAY = 300;

/** Makes the selected screen or window the user's own picture, while the screen is the video source. */
export class ScreenSourceVideoTrackReaction extends SelectionReaction<
  MediaContext,
  VideoRequestData,
  MediaStreamTrack
> {
  /**
   * Field initialisers run after the base constructor has returned, so the dependencies can be
   * read here, but nothing that the base constructor itself calls may use the requester.
   */
  private readonly requester = resolveRequestVideoTrack(
    new ScreenShareApiFacade(this.dependencies.coreApi.screenShare),
  );

  constructor(context: MediaContext) {
    super(context, { delayMs: SCREEN_SOURCE_REQUEST_DELAY, isImmediate: true });
  }

  /**
   * Undefined means that there is nothing to capture. The resolution is part of the selection, so
   * choosing another one for the same source leads to a new request as well.
   */
  protected getSelection(): VideoRequestData | undefined {
    if (this.dependencies.screenShareVideoTrackRequestBehavior === 'system-picker') return undefined;
    const { systemDevices, screenShareForm } = this.instance;
    if (!systemDevices.isAvailable || !systemDevices.userDevices.isScreenShareVideoSource) return undefined;
    const { sourceId, resolution } = screenShareForm;
    if (sourceId === undefined) return undefined;
    return {
      videoDeviceId: FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID,
      screenShareSourceId: sourceId,
      resolutionVideo: resolution,
    };
  }

  protected async apply(selection: VideoRequestData): Promise<MediaStreamTrack> {
    const slot = this.instance.userMedia.videoTrack;
    slot.setRequested();
    // The slot's present track goes along so that a mere change of resolution can adjust it and
    // give the same track back, instead of starting a second capture.
    const { resultVideoTrack } = await this.requester.nativeRequestVideoTrack({ ...selection, track: slot.track });
    return resultVideoTrack;
  }

  protected override onSuccess(track: MediaStreamTrack): void {
    const { userMedia, systemDevices } = this.instance;
    runInAction(() => {
      // This has to be compared before setTrack below fills the slot. An adjusted track comes back
      // as the same object, and the list of resolutions is then left as it was.
      if (track !== userMedia.videoTrack.track)
        systemDevices.userDevices.videoDevice.setResolutions(getTrackResolutions(track));
      userMedia.videoTrack.setTrack(track);
      userMedia.setMutedVideoByInternal(false);
    });
  }

  protected override onError({ error }: { error: unknown }): void {
    this.instance.userMedia.videoTrack.setFailed();
    this.dependencies.coreApi.videoTrackRequestFailures.processFailedDueScreenShare(error);
    this.debug('failed to request selected screen source', error);
  }

  protected override onFinally(result: SelectionResult<VideoRequestData, MediaStreamTrack>): void {
    if (result.outcome !== 'success') return;
    // A capture can succeed after its selection has gone. The track is kept only while the context
    // is active and the slot holds this very object; otherwise the capture would run on with no
    // owner.
    const isHeld = result.context.hasActive() && result.value === this.instance.userMedia.videoTrack.track;
    if (!isHeld) discardTrack(result.value);
  }

  protected override onRelease(): void {
    this.requester.cancelNativeRequestVideoTrack();
    this.instance.userMedia.videoTrack.reset();
  }
}
