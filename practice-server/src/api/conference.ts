import { Alarm, completeSchedule, findFirstStart, type Schedule, type Start, toSchedule } from './schedule';

/** The settings lie flat in what clients send and under `settings` in what they get. */
const SETTINGS = {
  openConference: true,
  customLayoutLecturer: false,
  partsWithoutVideo: true,
  micOff: false,
  displayWatermark: true,
  chat: true,
  allowRequestWord: true,
  allowReactions: true,
  allowWhiteboard: true,
  pin: null as string | number | null,
  creatorEmail: '',
  invitedEmails: [] as string[],
  sendEmailNotification: false,
  moderators: [] as string[],
  schedule: null as Schedule | null,
  mosaic: '105',
  shutdown: false,
  showSelfVideo: false,
};

export type Settings = typeof SETTINGS;

export const defaultSettings = (): Settings => structuredClone(SETTINGS);

export interface Participant {
  number: string;
  registered: number;
  isDisconnected: boolean;
  type: string;
  clientType: string;
  requestWord: boolean;
  requestWordTs?: number;
  allowCall: boolean;
  isOnline: boolean;
  displayName: string;
  watermark: string;
  isAnonymous: boolean;
  isLecturer: boolean;
  isLead: boolean;
  /** The noise of the room, which is all that is heard of who has no call. */
  volume: number;
  showOnMosaic: number;
  params: {
    txH239Resolution: string;
    camera: boolean;
    mic: boolean;
    remoteMic: boolean;
    remoteCam: boolean;
    spectator: boolean;
  };
  interpreterChannel: string | null;
}

export interface Message {
  id: number;
  author: string;
  displayName: string;
  message: string;
  timestamp: number;
}

export interface SurfoSession {
  sessionId: string;
  initialUrl: string;
  number: string;
  browser: { connect(offer: string): Promise<string>; close(): void };
}

/** Why the server ends a call, in the numbers that clients know. */
export enum DisconnectCause {
  byModerator = 1003,
  conferenceFinished = 1004,
}

/** The call of somebody who takes part, as far as the API reaches into it. */
export interface ParticipantCall {
  /** Of what it sends, from 0 to 100. */
  readonly volume: number;
  /** Out of the waiting room. */
  admit(): void;
  setDevice(device: 'mic' | 'camera', isOn: boolean): void;
  setSpectator(isSpectator: boolean): void;
  stopPresenting(): void;
  end(cause?: number): void;
}

/** What clients may set beside the settings. */
type Plan = {
  description: string;
  longDescription: string;
  temporary: boolean;
  active: boolean;
  stopTime: number | null;
};

/** A participant's `registered`. */
const REGISTERED = 1;
const WATCHING = 2;
/** In ms. Clients report every 10 s, and every 30 s while they are hidden. */
const VIEWER_PATIENCE = 35_000;

export class Conference {
  /** Those who watch its stream, each with the timer that ends it. */
  readonly #viewers = new Map<string, NodeJS.Timeout>();
  readonly settings = defaultSettings();
  readonly participants = new Map<string, Participant>();
  /** Those in the waiting room, with their names. */
  readonly purgatory = new Map<string, string>();
  /** By number. Those who are only on the list have none. */
  readonly calls = new Map<string, ParticipantCall>();
  /** Those that the conference has called and that haven't answered yet, by number too. */
  readonly ringing = new Map<string, ParticipantCall>();
  readonly messages: Message[] = [];
  /** By the number of their participant. */
  readonly sessions = new Map<string, SurfoSession>();
  /** Those that have ended count too: no number is given twice. */
  sessionCount = 0;
  /** Who asked to speak or was allowed to, and until when, in seconds. */
  readonly words = new Map<string, { isAccepted: boolean; until: number }>();
  /** The server's part of the record that clients can't set. */
  state = { recording: false, webcast: false, lecturerMode: false, presentation: true };
  audioChannels = {
    public: [
      { number: 1, title: 'Floor', tag: 'floor', floor: true, enabled: true },
      { number: 2, title: 'English', tag: 'en', floor: false, enabled: true },
      { number: 3, title: 'Deutsch', tag: 'de', floor: false, enabled: true },
    ],
    private: [{ number: 10, title: 'Interpreters', tag: 'private', floor: false, enabled: true }],
  };
  plan: Plan = {
    description: '',
    longDescription: '',
    temporary: false,
    active: false,
    stopTime: null,
  };
  /** Called when its first start has come, with whether those on its list are to be called. */
  onStartDue?: (isCalling: boolean) => void;
  #isCallingAtStart = false;
  readonly #startAlarm = new Alarm(() => this.onStartDue?.(this.#isCallingAtStart));

  constructor(
    readonly number: string,
    /** The number of who made it: clients let nobody else delete it. */
    readonly creator = '',
    /** A webcast knows requests to speak by its own paths only, as older servers do. */
    readonly isWebcast = false,
  ) {}

  /** Takes what it knows out of a client's record. */
  change(data: Readonly<Record<string, unknown>>): this {
    for (const target of [this.settings, this.plan])
      for (const name of Object.keys(target)) if (name in data) Object.assign(target, { [name]: data[name] });
    const [start] = Array.isArray(data.schedules) ? (data.schedules as Start[]) : [];
    if (start) {
      this.settings.schedule = toSchedule(start);
      this.#isCallingAtStart = start.call === true;
    }
    this.settings.schedule &&= completeSchedule(this.settings.schedule);
    this.#startAlarm.set(findFirstStart(this.settings.schedule)?.date);
    return this;
  }

  isModerator(number: string): boolean {
    return this.settings.moderators.includes(number);
  }

  get online(): Participant[] {
    return [...this.participants.values()].filter(({ isOnline }) => isOnline);
  }

  enter(number: string, name: string, { isAnonymous = false, type = 'SIP' } = {}): Participant {
    this.#stopWatching(number);
    const known = this.participants.get(number) ?? createParticipant(number, name, isAnonymous, type);
    const participant = { ...known, isOnline: true, isDisconnected: false };
    this.participants.set(number, participant);
    return participant;
  }

  get viewerCount(): number {
    return this.#viewers.size;
  }

  isViewer(number: string): boolean {
    return this.#viewers.has(number);
  }

  /** Lists somebody as watching the stream, until that isn't said again in time or they call in. */
  watch(number: string, name: string): void {
    const participant = this.participants.get(number) ?? createParticipant(number, name, false, 'SIP');
    this.participants.set(number, Object.assign(participant, { registered: WATCHING }));
    clearTimeout(this.#viewers.get(number));
    this.#viewers.set(number, setTimeout(() => this.#stopWatching(number), VIEWER_PATIENCE).unref());
  }

  #stopWatching(number: string): void {
    clearTimeout(this.#viewers.get(number));
    if (!this.#viewers.delete(number)) return;
    Object.assign(this.participants.get(number) ?? {}, { registered: REGISTERED, requestWord: false });
  }

  leave(number: string, cause?: DisconnectCause): void {
    this.calls.get(number)?.end(cause);
    this.ringing.get(number)?.end(cause);
    this.words.delete(number);
    this.sessions.get(number)?.browser.close();
    this.sessions.delete(number);
    const participant = this.participants.get(number);
    if (participant) Object.assign(participant, { isOnline: false, isDisconnected: true, requestWord: false });
  }

  stop(): void {
    this.plan.active = false;
    for (const number of [...this.calls.keys(), ...this.participants.keys()])
      this.leave(number, DisconnectCause.conferenceFinished);
  }

  toRecord() {
    const { number, plan, settings, creator } = this;
    return { number, ...plan, ...this.state, settings: { ...settings, creator } };
  }

  toListEntry() {
    const { number, plan, settings } = this;
    const participants = { online: this.online.length, total: this.participants.size };
    const start = findFirstStart(settings.schedule);
    const schedules = start ? [{ ...start, call: this.#isCallingAtStart }] : null;
    return { number, ...plan, startTime: start?.date ?? null, schedules, shutdown: settings.shutdown, participants };
  }
}

const createParticipant = (number: string, name: string, isAnonymous: boolean, type: string): Participant => ({
  number,
  registered: isAnonymous ? 0 : 1,
  isDisconnected: false,
  type,
  clientType: 'desktop',
  requestWord: false,
  allowCall: !isAnonymous,
  isOnline: false,
  displayName: name,
  watermark: name,
  isAnonymous,
  isLecturer: false,
  isLead: false,
  volume: 5,
  showOnMosaic: 1,
  params: { txH239Resolution: '-', camera: true, mic: true, remoteMic: true, remoteCam: true, spectator: false },
  interpreterChannel: null,
});
