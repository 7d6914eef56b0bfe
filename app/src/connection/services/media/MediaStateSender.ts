import { noop } from '@pelora/utils';
import type { SipConnectorFacade } from '@pelora/voxlane';

import type { UserMediaPort } from '../../ports';

type MediaState = { isEnabledCam: boolean; isEnabledMic: boolean };

/** Tells the server whether camera and microphone are on. */
export class MediaStateSender {
  private told: MediaState | undefined;

  constructor(
    private readonly facade: SipConnectorFacade,
    private readonly userMedia: Pick<UserMediaPort, 'getMediaState'>,
  ) {}

  /** The state of this moment, for a caller that tells it to the server itself. */
  takeState(): MediaState {
    this.told = this.readState();
    return this.told;
  }

  /** Does nothing outside a call and in the waiting room. */
  send(): void {
    const { isCallActive, callManager } = this.facade.sipConnector;
    if (isCallActive && !callManager.stateMachine.isInPurgatory)
      this.facade.sendMediaState(this.takeState()).catch(noop);
  }

  /** Makes up for a change while the call was ringing or waiting, which nobody could be told of. */
  sendIfChanged(): void {
    const { isEnabledCam, isEnabledMic } = this.readState();
    if (isEnabledCam !== this.told?.isEnabledCam || isEnabledMic !== this.told.isEnabledMic) this.send();
  }

  private readState(): MediaState {
    const { isMutedVideo, isMutedAudio, isFakeMic } = this.userMedia.getMediaState();
    return { isEnabledCam: !isMutedVideo, isEnabledMic: !isMutedAudio && !isFakeMic };
  }
}
