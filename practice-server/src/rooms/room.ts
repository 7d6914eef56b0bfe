import type { Conference } from '../api/conference';
import { isGuest } from '../sip/accounts';
import type { Call } from './call';
import { ON_THE_FLOOR } from './media/channels';
import { Mixer, type PictureFormat } from './media/mixer';
import type { Frame } from './picture/frame';
import type { Scenario } from './scenarios';

/** What a room needs of the server around it. */
export interface RoomServices {
  /** Nothing for a room that the API doesn't know. */
  issueToken(number: string): Promise<string | undefined>;
  /** Tells a client something outside its call. */
  notify(number: string, command: object): void;
  findByPin(pin: string): Room | undefined;
  isInterpreter(number: string): boolean;
}

/** Good enough to see who is there, and many rooms fit into one computer. */
const SMALL: PictureFormat = { width: 640, height: 360, framesPerSecond: 15 };
const FULL: PictureFormat = { width: 1280, height: 720, framesPerSecond: 30 };

const MOST_SILENT_TILES = 24;

/** Everybody who has called the same conference. */
export class Room {
  readonly #hall: Mixer;
  readonly #anteroom: Mixer;
  readonly #calls = new Set<Call>();
  readonly #tones = new Map<Call, string>();
  #presenter: Call | undefined;
  /** The presenter's pictures arrive, and the others know. */
  #hasContent = false;

  constructor(
    readonly conference: Conference,
    readonly scenario: Scenario,
    private readonly services: RoomServices,
  ) {
    const { number } = conference;
    const getTitle = () => `${conference.plan.description || 'Room'} ${number}`;
    const waitingTitle = scenario.isEntrance ? 'Dial the PIN of a conference' : `Waiting for ${getTitle()}`;
    const format = scenario.isFullSize ? FULL : SMALL;
    this.#hall = new Mixer({
      number,
      format,
      // A moderator may rename the conference during the call.
      get title() {
        return getTitle();
      },
      listSilent: () => this.#listSilent(),
    });
    this.#anteroom = new Mixer({ number, title: waitingTitle, format, listSilent: () => [] });
  }

  /** The conference also lists people who are there without a call. */
  #listSilent(): string[] {
    const { online, calls } = this.conference;
    const silent = online.filter(({ number, showOnMosaic }) => !calls.has(number) && showOnMosaic !== 0);
    return silent.slice(0, MOST_SILENT_TILES).map(({ watermark }) => watermark);
  }

  /** Who `isExpected` was called in, or has dialled the PIN already. */
  enter(call: Call, { isExpected = false } = {}): void {
    const { number, name } = call;
    const { calls, purgatory } = this.conference;
    // Somebody who calls again has lost the earlier call.
    calls.get(number)?.end();
    calls.set(number, call);
    this.#calls.add(call);
    if (isExpected || !this.#mustWait(number)) {
      this.admit(call);
      return;
    }
    purgatory.set(number, name);
    call.attendance.wait(this.#anteroom);
    void call.tell('roomname', { 'x-webrtc-enter-room': 'purgatory', 'x-webrtc-participant-name': number });
  }

  get #pin(): string | undefined {
    const { pin } = this.conference.settings;
    return this.scenario.pin ?? (pin === null ? undefined : String(pin));
  }

  #mustWait(number: string): boolean {
    const { conference, scenario } = this;
    if (scenario.isEntrance || scenario.pin !== undefined) return true;
    const isExpected = conference.isModerator(number) || conference.participants.has(number);
    return !isExpected && !conference.settings.openConference;
  }

  admit(call: Call): void {
    const { number, name, attendance } = call;
    this.conference.purgatory.delete(number);
    const isAnonymous = isGuest(number);
    const participant = this.conference.enter(number, name, { isAnonymous });
    // Whatever they were on the list before: this call is a client's, and it takes part.
    Object.assign(participant, { type: 'WS', registered: isAnonymous ? 0 : 1 });
    participant.params.spectator = false;
    // Somebody who comes again may have another name by now. A moderator's caption stays.
    if (participant.watermark === participant.displayName) participant.watermark = name;
    participant.displayName = name;
    const [privateChannel] = this.conference.audioChannels.private;
    if (privateChannel && this.services.isInterpreter(number))
      participant.interpreterChannel ??= String(privateChannel.number);
    this.noteDevices(call);
    attendance.join(this.#hall);
    if (call.isPresentation) this.startContent(call);
    void this.#welcome(call);
  }

  async #welcome(call: Call): Promise<void> {
    const { number } = call;
    const room = this.conference.number;
    const token = await this.services.issueToken(number);
    const isLate = this.scenario.isTokenLate;
    await call.tell('roomname', {
      'x-webrtc-enter-room': room,
      'x-webrtc-participant-name': number,
      ...(token && !isLate && { 'x-bearer-token': token }),
      'x-webrtc-input-channels': ON_THE_FLOOR.input,
      'x-webrtc-output-channels': ON_THE_FLOOR.output,
    });
    if (this.services.isInterpreter(number)) this.services.notify(number, { cmd: 'channels', ...ON_THE_FLOOR });
    if (token && isLate) {
      const body = { conference: room, participant: number, jwt: token };
      this.services.notify(number, { cmd: 'ConferenceParticipantTokenIssued', body });
    }
    if (this.hasContentFor(call)) await call.announceContent();
  }

  /** The waiting room opens to whoever dials the PIN. */
  handleTone(call: Call, tone: string): void {
    const dialled = this.#tones.get(call) ?? '';
    this.#tones.set(call, tone === '#' ? '' : dialled + tone);
    if (tone !== '#' || !this.conference.purgatory.has(call.number)) return;
    if (dialled === this.#pin) this.admit(call);
    const meant = this.scenario.isEntrance ? this.services.findByPin(dialled) : undefined;
    if (!meant) return;
    this.leave(call);
    call.room = meant;
    meant.enter(call, { isExpected: true });
  }

  noteDevices({ number, devices }: Call): void {
    Object.assign(this.conference.participants.get(number)?.params ?? {}, devices);
  }

  /** The API tells by the size of the pictures who presents. */
  #notePresentation({ number }: Call, txH239Resolution: string): void {
    Object.assign(this.conference.participants.get(number)?.params ?? {}, { txH239Resolution });
  }

  /** A spectator takes the picture and the sound from a second connection. */
  setSpectator(call: Call, isSpectator: boolean): void {
    if (isSpectator) {
      call.attendance.leave();
      void call.tell('partstate', {
        'x-webrtc-partstate': 'SPECTATOR',
        'x-webrtc-spectator-mode': '0',
        'x-webrtc-audioid': '1',
      });
    } else {
      call.attendance.stopWatching();
      call.attendance.join(this.#hall);
      void call.tell('partstate', { 'x-webrtc-partstate': 'PARTICIPANT' });
    }
  }

  watch(call: Call, wish: { offer: string; quality: string }): Promise<string> {
    return call.attendance.watch(this.#hall, wish);
  }

  /** One presents at a time, the latest who asks. False refuses it. */
  startContent(call: Call): boolean {
    if (this.scenario.isRefusing || !this.conference.state.presentation) return false;
    if (this.#presenter !== call) this.stopPresenter();
    this.#presenter = call;
    return true;
  }

  /** A presentation is not for those in the waiting room. */
  #listAdmitted(): Call[] {
    return [...this.#calls].filter(({ number }) => !this.conference.purgatory.has(number));
  }

  showContent(call: Call, picture: Frame): void {
    if (call !== this.#presenter) return;
    const others = this.#listAdmitted().filter((each) => each !== call);
    if (!this.#hasContent) {
      this.#hasContent = true;
      this.#notePresentation(call, `${picture.width}x${picture.height}`);
      for (const other of others) void other.announceContent();
    }
    for (const other of others) other.attendance.showContent(picture);
  }

  hasContentFor(call: Call): boolean {
    return this.#hasContent && this.#presenter !== call && this.#listAdmitted().includes(call);
  }

  endContent(call: Call): void {
    if (call !== this.#presenter) return;
    this.#presenter = undefined;
    if (!this.#hasContent) return;
    this.#hasContent = false;
    this.#notePresentation(call, '-');
    for (const other of this.#listAdmitted())
      if (other !== call) void other.tell('sharedesktop', { 'x-webrtc-share-state': 'CONTENTEND' });
  }

  stopPresenter(): void {
    const presenter = this.#presenter;
    if (!presenter) return;
    void presenter.tell('sharedesktop', { 'x-webrtc-share-state': 'YOUMUSTSTOPSENDCONTENT' });
    this.endContent(presenter);
  }

  leave(call: Call): void {
    const { number } = call;
    this.endContent(call);
    this.#tones.delete(call);
    this.#calls.delete(call);
    if (this.conference.calls.get(number) === call) {
      this.conference.calls.delete(number);
      this.conference.purgatory.delete(number);
      this.conference.leave(number);
    }
  }
}
