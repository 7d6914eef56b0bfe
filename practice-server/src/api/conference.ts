/** As a client's form gives it, with the duration in minutes. */
type Schedule = { enabled: boolean; startDate: string; duration: number };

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
}

/** Why the server ends a call, in the numbers that clients know. */
export enum DisconnectCause {
  byModerator = 1003,
  conferenceFinished = 1004,
}

/** The call of somebody who takes part, as far as the API reaches into it. */
export interface ParticipantCall {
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
  startTime: number | null;
  stopTime: number | null;
  schedules: { date: number; duration: number; call?: boolean }[] | null;
};

export class Conference {
  readonly settings = defaultSettings();
  readonly participants = new Map<string, Participant>();
  /** Those in the waiting room, with their names. */
  readonly purgatory = new Map<string, string>();
  /** By number. Those who are only on the list have none. */
  readonly calls = new Map<string, ParticipantCall>();
  readonly messages: Message[] = [];
  readonly sessions: SurfoSession[] = [];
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
    startTime: null,
    stopTime: null,
    schedules: null,
  };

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
    return this;
  }

  isModerator(number: string): boolean {
    return this.settings.moderators.includes(number);
  }

  get online(): Participant[] {
    return [...this.participants.values()].filter(({ isOnline }) => isOnline);
  }

  enter(number: string, name: string, { isAnonymous = false, type = 'SIP' } = {}): Participant {
    const known = this.participants.get(number) ?? createParticipant(number, name, isAnonymous, type);
    const participant = { ...known, isOnline: true, isDisconnected: false };
    this.participants.set(number, participant);
    return participant;
  }

  leave(number: string, cause?: DisconnectCause): void {
    this.calls.get(number)?.end(cause);
    const participant = this.participants.get(number);
    if (participant) Object.assign(participant, { isOnline: false, isDisconnected: true, requestWord: false });
  }

  stop(): void {
    this.plan.active = false;
    for (const number of [...this.calls.keys(), ...this.participants.keys()])
      this.leave(number, DisconnectCause.conferenceFinished);
  }

  toRecord() {
    const { number, settings, creator } = this;
    const { startTime: _start, schedules: _schedules, ...plan } = this.plan;
    return { number, ...plan, ...this.state, settings: { ...settings, creator } };
  }

  toListEntry() {
    const { number, plan, settings } = this;
    const participants = { online: this.online.length, total: this.participants.size };
    const schedules = plan.schedules ?? readSchedule(settings.schedule);
    return { number, ...plan, schedules, shutdown: settings.shutdown, participants };
  }
}

/** Only the first start: repetitions are kept, not reckoned. */
function readSchedule(schedule: Schedule | null): Plan['schedules'] {
  if (!schedule?.enabled) return null;
  return [{ date: Math.floor(Date.parse(schedule.startDate) / 1000), duration: schedule.duration * 60 }];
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
