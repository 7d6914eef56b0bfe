import type { IncomingRequest, RTCSession } from '@pelora/telvon';

import { API_EVENT_NAMES, type ApiEvents } from '../bus/apiEvents';
import type { ConnectionEvents } from '../bus/connectionEvents';
import { EventSet, type EventSource } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import type { CallPort } from '../connection/callPort';
import { createConnectorLogger } from '../logger';
import { readHeader } from './readHeader';
import { readInfo, type ApiEvent } from './readInfo';
import { readNotify, UnknownCommand } from './readNotify';
import { CONTENT_TYPE, HEADER } from './wire';

const log = createConnectorLogger('ApiManager');

const TONE_DURATION = 120;
const INTER_TONE_GAP = 600;

/** By default the call outlives a message that goes astray. */
export type SendOptions = { noTerminateWhenError?: boolean };

type ShareState = 'YOUCANRECEIVECONTENT' | 'CONTENTEND' | 'LETMESTARTPRESENTATION' | 'STOPPRESENTATION';

/**
 * This client's end of the conference-control protocol: tells as events what the server says, and sends what the client
 * has to say. It keeps nothing of the conference itself.
 */
export class ApiManager extends EventsFacade<ApiEvents> {
  private callManager: CallPort | undefined;

  constructor() {
    super(new EventSet(API_EVENT_NAMES));
  }

  /** Starts listening. Until then there is no call to send in. */
  subscribe({
    connectionManager,
    callManager,
  }: {
    connectionManager: EventSource<ConnectionEvents>;
    callManager: CallPort;
  }): void {
    this.callManager = callManager;
    connectionManager.on('sipEvent', ({ request }) => this.handleNotify(request));
    callManager.on('newInfo', ({ originator, request }) => {
      if (originator === 'remote' && request) this.handleInfo(request);
    });
    callManager.on('newDTMF', ({ originator }) => this.events.trigger('new-dtmf', { originator }));
  }

  waitChannels(): Promise<ApiEvents['channels:all']> {
    return this.wait('channels:all');
  }

  waitSyncMediaState(): Promise<ApiEvents['admin:force-sync-media-state']> {
    return this.wait('admin:force-sync-media-state');
  }

  /** Resolves when the tone leaves, which may be after others. */
  async sendDTMF(tone: string | number): Promise<void> {
    const session = this.getSession();
    await new Promise<void>((resolve, reject) => {
      const remove = this.callManager!.onRace(['newDTMF', 'ended', 'failed'], (event, name) => {
        if (name === 'newDTMF' && event.originator !== 'local') return;
        remove();
        if (name === 'newDTMF') resolve();
        else reject(createNoSessionError());
      });
      try {
        session.sendDTMF(tone, { duration: TONE_DURATION, interToneGap: INTER_TONE_GAP });
      } catch (error) {
        remove();
        reject(error);
      }
    });
  }

  sendChannels({ inputChannels, outputChannels }: ApiEvents['channels:all']): Promise<void> {
    return this.sendInfo(CONTENT_TYPE.CHANNELS, [
      `${HEADER.INPUT_CHANNELS}: ${inputChannels}`,
      `${HEADER.OUTPUT_CHANNELS}: ${outputChannels}`,
    ]);
  }

  /** Names the room of a direct call to the server. A call whose room is unknown can't go on, so it isn't spared. */
  async sendEnterRoom(extraHeaders: readonly string[]): Promise<void> {
    try {
      await this.getSession().sendInfo(CONTENT_TYPE.ENTER_ROOM, undefined, { extraHeaders });
    } catch (error) {
      this.events.trigger('failed-send-room-direct-p2p', { error });
    }
  }

  sendMediaState({ cam, mic }: { cam: boolean; mic: boolean }, options?: SendOptions): Promise<void> {
    const headers = [
      `${HEADER.MEDIA_STATE}: currentstate`,
      `${HEADER.MAIN_CAM_STATE}: ${Number(cam)}`,
      `${HEADER.MIC_STATE}: ${Number(mic)}`,
    ];
    return this.sendInfo(CONTENT_TYPE.MEDIA_STATE, headers, options);
  }

  /** Bits per second. */
  sendStats({ availableIncomingBitrate }: { availableIncomingBitrate: number }): Promise<void> {
    return this.sendInfo(CONTENT_TYPE.STATS, [`${HEADER.AVAILABLE_INCOMING_BITRATE}: ${availableIncomingBitrate}`]);
  }

  /** The user doesn't want a device turned on that the server asked for. */
  sendRefusalToTurnOn(kind: 'mic' | 'cam', options?: SendOptions): Promise<void> {
    return this.sendInfo(CONTENT_TYPE.REFUSAL, [`${HEADER.MEDIA_TYPE}: ${kind === 'mic' ? 0 : 1}`], options);
  }

  sendRefusalToTurnOnMic(options?: SendOptions): Promise<void> {
    return this.sendRefusalToTurnOn('mic', options);
  }

  sendRefusalToTurnOnCam(options?: SendOptions): Promise<void> {
    return this.sendRefusalToTurnOn('cam', options);
  }

  sendAvailableContentedStream(): Promise<void> {
    return this.sendShareState('YOUCANRECEIVECONTENT');
  }

  sendNotAvailableContentedStream(): Promise<void> {
    return this.sendShareState('CONTENTEND');
  }

  askPermissionToStartPresentation(): Promise<void> {
    return this.sendShareState('LETMESTARTPRESENTATION');
  }

  sendStoppedPresentation(): Promise<void> {
    return this.sendShareState('STOPPRESENTATION');
  }

  /** Only a refusal by the server counts as a no; a message that failed otherwise counts as allowed. */
  async askPermissionToEnableCam(options?: SendOptions): Promise<void> {
    this.getSession(); // Without a call there is nobody to ask, and that is no permission.
    const header = `${HEADER.REQUEST_ENABLE_MEDIA_DEVICE}: LETMESTARTMAINCAM`;
    try {
      await this.sendInfo(CONTENT_TYPE.MAIN_CAM, [header], options);
    } catch (error) {
      if (isDeclined(error)) throw error;
    }
  }

  private sendShareState(state: ShareState): Promise<void> {
    return this.sendInfo(CONTENT_TYPE.SHARE_STATE, [`${HEADER.SHARE_STATE}: ${state}`]);
  }

  private async sendInfo(contentType: string, extraHeaders: string[], options?: SendOptions): Promise<void> {
    await this.getSession().sendInfo(contentType, undefined, { noTerminateWhenError: true, ...options, extraHeaders });
  }

  private getSession(): Pick<RTCSession, 'sendInfo' | 'sendDTMF'> {
    const session = this.callManager?.getEstablishedRTCSession();
    if (!session) throw createNoSessionError();
    return session;
  }

  private handleInfo(request: IncomingRequest): void {
    if (readHeader(request, HEADER.CONTENT_TYPE) === CONTENT_TYPE.NOTIFY) this.handleNotify(request);
    for (const event of readInfo(request)) this.tell(event);
  }

  private handleNotify(request: IncomingRequest): void {
    try {
      const text = request.getHeader(HEADER.NOTIFY);
      const event = text ? readNotify(text) : undefined;
      if (event instanceof UnknownCommand) log('unknown cmd', event.command);
      else if (event) this.tell(event);
    } catch (error) {
      log('error parse notify', error);
    }
  }

  private tell([name, payload]: ApiEvent): void {
    this.events.trigger(name, payload);
  }
}

function createNoSessionError(): Error {
  return new Error('No rtcSession established');
}

function isDeclined(error: unknown): boolean {
  return error instanceof Error && error.message === 'Error decline with 603';
}
