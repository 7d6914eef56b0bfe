import { setTimeout as wait } from 'node:timers/promises';

import type { Participant, ParticipantCall } from '../api/conference';
import type { SipMessage } from '../sip/sipMessage';
import type { Dialog } from './dialog';
import { Attendance } from './media/attendance';
import type { Room } from './room';

/** Milliseconds for which a client rings. */
const RINGING = 60_000;
const CONTROL = 'application/pelora.webrtc.';

export type Headers = Readonly<Record<string, string>>;
type Devices = Pick<Participant['params'], 'remoteCam' | 'remoteMic'>;

/** What a client says of its devices with its INVITE, or with its answer to one. */
export function readDevices(message: SipMessage): Devices {
  const isOn = (device: string) => message.get(`x-pelora-${device}-state`) !== '0';
  return { remoteCam: isOn('maincam'), remoteMic: isOn('mic') };
}

/** Who is at the other end, and where in SIP. */
export interface Party {
  readonly number: string;
  readonly name: string;
  readonly dialog: Dialog;
  /** What it sends is for the others' second stream. */
  readonly isPresentation?: boolean;
  /** What is turned on there, as far as it has said so. */
  readonly devices?: Devices;
}

/** The call between one client and a room, in SIP. */
export class Call implements ParticipantCall {
  readonly number: string;
  readonly name: string;
  readonly isPresentation: boolean;
  devices: Devices | undefined;
  readonly attendance: Attendance;
  readonly #dialog: Dialog;
  /** Of a client that has called. */
  #invite: SipMessage | undefined;
  #isUnwanted = false;
  #state: 'asked' | 'answered' | 'confirmed' | 'ended' = 'asked';

  constructor(
    /** Changes when the call is led from the entrance into a conference. */
    public room: Room,
    { number, name, dialog, isPresentation = false, devices }: Party,
    private readonly onEnd: () => void,
  ) {
    this.#dialog = dialog;
    this.number = number;
    this.name = name;
    this.isPresentation = isPresentation;
    this.devices = devices;
    this.attendance = new Attendance(this, {
      isPresentation,
      content: (picture) => this.room.showContent(this, picture),
      // The client notices by itself and may call again, which a BYE would keep it from.
      lost: () => this.#close(),
    });
  }

  get caption(): string {
    return this.room.conference.participants.get(this.number)?.watermark ?? this.name;
  }

  get isHidden(): boolean {
    return this.room.conference.participants.get(this.number)?.showOnMosaic === 0;
  }

  async answer(invite: SipMessage): Promise<void> {
    this.#invite = invite;
    this.#dialog.answer(invite, '100 Trying');
    const { answer } = this.room.scenario;
    if (answer === 'ring') this.#dialog.answer(invite, '180 Ringing');
    else if (answer) this.#refuse(invite, `${answer} Refused`);
    else await this.#answerOffer(invite);
  }

  /** Calls the client. True when it comes into the room. */
  async ring(): Promise<boolean> {
    const { ringing } = this.room.conference;
    ringing.set(this.number, this);
    const patience = setTimeout(() => this.#dialog.cancel(), RINGING);
    const ask = async (offer: string) => {
      // It may have ended while the offer was being made, with no INVITE yet to take back.
      if (this.#isUnwanted) return undefined;
      const { status, body, answer } = await this.#dialog.ask('INVITE', ['Content-Type: application/sdp'], offer);
      if (status === 200 && this.#state === 'asked') this.#state = 'answered';
      if (answer) this.devices = readDevices(answer);
      return status === 200 ? body : undefined;
    };
    const isTaken = await this.attendance.link.offerRoom(ask).catch(() => false);
    clearTimeout(patience);
    if (ringing.get(this.number) === this) ringing.delete(this.number);
    if (isTaken && !this.#isUnwanted) {
      this.#state = 'confirmed';
      this.room.enter(this, { isExpected: true });
      return true;
    }
    if (this.#state === 'answered') this.end();
    else this.#close();
    return false;
  }

  receive(request: SipMessage): void {
    switch (request.method) {
      case 'ACK':
        if (this.#state === 'answered') {
          this.#state = 'confirmed';
          this.room.enter(this);
        }
        break;
      case 'CANCEL':
        this.#dialog.answer(request, '200 OK');
        if (this.#state === 'asked') this.#refuse(this.#invite, '487 Request Terminated');
        break;
      case 'BYE':
        this.#dialog.answer(request, '200 OK');
        this.#close();
        break;
      case 'INFO':
        this.#dialog.answer(request, this.#hear(request) ? '200 OK' : '603 Decline');
        break;
      case 'INVITE':
      case 'UPDATE':
        if (request.body) this.#dialog.yieldOffer();
        if (request.body) void this.#answerOffer(request);
        else this.#dialog.answer(request, request.method === 'UPDATE' ? '200 OK' : '488 Not Acceptable Here');
        break;
      default:
        this.#dialog.answer(request, '405 Method Not Allowed');
    }
  }

  receiveAnswer(answer: SipMessage): void {
    this.#dialog.handleAnswer(answer);
  }

  #refuse(invite: SipMessage | undefined, status: string): void {
    if (invite) this.#dialog.answer(invite, status);
    this.#close();
  }

  async #answerOffer(request: SipMessage): Promise<void> {
    const sdp = await this.attendance.link.answer(request.body).catch(() => undefined);
    if (this.#state === 'ended') return;
    if (sdp !== undefined) {
      if (this.#state === 'asked') this.#state = 'answered';
      this.#dialog.acceptOffer(request, sdp);
    } else if (request === this.#invite) this.#refuse(request, '488 Not Acceptable Here');
    else this.#dialog.answer(request, '488 Not Acceptable Here');
  }

  /** False refuses what the client asks for. */
  #hear(info: SipMessage): boolean {
    const { room } = this;
    const isOn = (name: string) => info.get(name) === '1';
    switch (info.get('content-type')) {
      case `${CONTROL}sharedesktop`:
        if (/^(LETMESTARTPRESENTATION|YOUCANRECEIVECONTENT)$/.test(info.get('x-webrtc-share-state')))
          return room.startContent(this);
        room.endContent(this);
        return true;
      case `${CONTROL}maincam`:
        return !room.scenario.isRefusing;
      case `${CONTROL}mediastate`:
        this.devices = { remoteCam: isOn('x-pelora-maincam-state'), remoteMic: isOn('x-pelora-mic-state') };
        room.noteDevices(this);
        return true;
      case `${CONTROL}channels`:
        this.attendance.tuneTo({
          input: info.get('x-webrtc-input-channels'),
          output: info.get('x-webrtc-output-channels'),
        });
        return true;
      case 'application/dtmf-relay':
        room.handleTone(this, /^Signal=\s*(\S)/m.exec(info.body)?.[1] ?? '');
        return true;
      default:
        return true;
    }
  }

  /** Sends a message of the conference control. Gives the client's status, or 0 when the call has ended before. */
  async tell(kind: string, headers: Headers): Promise<number> {
    const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}`);
    const { status } = await this.#dialog.ask('INFO', [`Content-Type: ${CONTROL}${kind}`, ...lines]);
    return status;
  }

  /** Brings the client the second stream, and says so. */
  async announceContent(): Promise<void> {
    let status = 0;
    const ask = async (offer: string) => {
      const outcome = await this.#dialog.ask('INVITE', ['Content-Type: application/sdp'], offer);
      status = outcome.status;
      return status === 200 ? outcome.body : undefined;
    };
    while (!(await this.attendance.link.offerContent(ask).catch(() => false))) {
      // Two offers have met. The one who was called waits the shorter time.
      if (status !== 491) return;
      await wait(Math.random() * 2000);
    }
    if (this.room.hasContentFor(this))
      await this.tell('sharedesktop', {
        'x-webrtc-share-state': 'YOUCANRECEIVECONTENT',
        'x-webrtc-share-codec': 'VP8',
      });
  }

  get volume(): number {
    return this.attendance.loudness.level;
  }

  admit(): void {
    this.room.admit(this);
  }

  setDevice(device: 'mic' | 'camera', isOn: boolean): void {
    const [kind, word] = device === 'mic' ? ['mic', 'MIC'] : ['maincam', 'MAINCAM'];
    void this.tell(kind, { [`x-webrtc-${kind}`]: `ADMIN${isOn ? 'START' : 'STOP'}${word}`, 'x-webrtc-sync': '1' });
  }

  setSpectator(isSpectator: boolean): void {
    this.room.setSpectator(this, isSpectator);
  }

  stopPresenting(): void {
    this.room.stopPresenter();
  }

  end(cause?: number): void {
    if (this.#state === 'ended') return;
    const reason = cause ? [`X-PELORA-DISCONNECT-CAUSE: ${cause}`] : [];
    if (this.#state === 'asked' && !this.#invite) {
      // It still rings, and what comes of that ends the call.
      this.#isUnwanted = true;
      this.#dialog.cancel(reason);
      return;
    }
    void this.#dialog.ask('BYE', reason);
    this.#close();
  }

  /** Leaves the client alone with it, as a broken network does. */
  lose(): void {
    this.#close();
  }

  #close(): void {
    if (this.#state === 'ended') return;
    this.#state = 'ended';
    this.#dialog.close();
    this.attendance.close();
    this.room.leave(this);
    this.onEnd();
  }
}
