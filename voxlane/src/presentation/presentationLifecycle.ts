import type { EventSet } from '../bus/eventSet';
import type { PresentationEvents } from '../bus/presentationEvents';
import type { AttachOptions } from '../media/attachTrack';
import { PresentationReinviteError, PresentationTrackError } from './presentationErrors';
import { PresentationTrackService } from './presentationTrackService';

/** What a presentation needs of the call. */
export type SessionPort = {
  getConnection(): RTCPeerConnection | undefined;
  getEstablishedSession(): object | undefined;
  /** False when the server can't be reached. */
  renegotiate(): Promise<boolean>;
};

/** The steps that bring a track into the call and out of it again, and tell so. */
export class PresentationLifecycle {
  private readonly trackService = new PresentationTrackService();

  constructor(
    private readonly sessionPort: SessionPort,
    private readonly events: EventSet<PresentationEvents>,
  ) {}

  async start(track: MediaStreamTrack, options: AttachOptions, { isNeedReinvite }: { isNeedReinvite: boolean }) {
    const connection = this.getConnection();
    this.events.trigger('start', track);
    await this.attach(connection, track, options);
    if (isNeedReinvite) await this.renegotiate(connection);
    this.events.trigger('started', track);
  }

  async replace(track: MediaStreamTrack, options: AttachOptions): Promise<void> {
    const connection = this.getConnection();
    this.events.trigger('updating', track);
    await this.attach(connection, track, options);
    this.events.trigger('updated', track);
  }

  /** Without a track there is nothing to tell, but a failed start or update may have left something that is sent. */
  stop(track: MediaStreamTrack | undefined): void {
    if (track) this.events.trigger('end', track);
    const connection = this.sessionPort.getConnection();
    if (connection) this.trackService.stop(connection);
    if (track) this.events.trigger('ended', track);
  }

  hasSender(sender: RTCRtpSender): boolean {
    return this.trackService.has(sender);
  }

  reset(): void {
    this.trackService.clear();
  }

  private getConnection(): RTCPeerConnection {
    const connection = this.sessionPort.getConnection();
    if (!connection) throw new Error('No connection established');
    return connection;
  }

  private async attach(connection: RTCPeerConnection, track: MediaStreamTrack, options: AttachOptions): Promise<void> {
    try {
      await this.trackService.addOrReplace(connection, track, options);
    } catch (error) {
      throw new PresentationTrackError(error);
    }
  }

  /** Nothing is shown that the server doesn't know of. */
  private async renegotiate(connection: RTCPeerConnection): Promise<void> {
    try {
      if (!(await this.sessionPort.renegotiate())) throw new Error('Renegotiation was not sent');
    } catch (error) {
      this.trackService.stop(connection);
      throw new PresentationReinviteError(error);
    }
  }
}
