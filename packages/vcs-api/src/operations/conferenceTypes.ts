type ConferenceOptions = {
  openConference: boolean;
  customLayoutLecturer: boolean;
  partsWithoutVideo: boolean;
  micOff: boolean;
  displayWatermark: boolean;
  chat: boolean;
  /** Missing counts as false, here and below. */
  allowRequestWord?: boolean;
  allowReactions?: boolean;
  allowWhiteboard?: boolean;
};

type Repetition = {
  enabled: boolean;
  duration: number;
  repeat: boolean;
  interval: number;
  endType: 'until' | 'forever';
  frequency: 'daily' | 'weekly' | 'monthly';
  /** 1 is Monday, 7 is Sunday. */
  weekDays: number[];
  intervalTypeDays: 'every_n_days' | 'workdays';
  intervalTypeMonths: 'by_first_weekday_in_month' | 'by_day_of_month';
};

export type ConferenceSchedule = Repetition & { startDate?: string; endDate?: string };

export type ConferenceSettings = ConferenceOptions & {
  pin?: string | number | null;
  creator?: string;
  creatorEmail: string;
  invitedEmails: string[];
  sendEmailNotification: boolean;
  moderators: string[];
  schedule?: ConferenceSchedule;
  mosaic?: string;
  /** The conference ends by itself at its `stopTime`. */
  shutdown?: boolean;
  showSelfVideo?: boolean;
};

/** A conference as the server tells it. */
export type ConferenceRecord = {
  number: string;
  /** Its name. */
  description: string;
  /** What people call its description. */
  longDescription?: string;
  temporary: boolean;
  active: boolean;
  recording?: boolean;
  webcast?: boolean;
  lecturerMode?: boolean;
  /** In seconds since the epoch. */
  stopTime?: number | null;
  settings: ConferenceSettings;
};

/** A conference as the client sends it: the settings lie beside its name. */
export type ConferenceData = ConferenceOptions & {
  description: string;
  longDescription: string;
  participants: string[];
  moderators: string[];
  /** Null stands for none. */
  pin: number | null;
  creatorEmail: string;
  invitedEmails: string[];
  sendEmailNotification: boolean;
  /** `startDate` with time and offset, `endDate` as a day only. */
  schedule: Partial<ConferenceSchedule>;
};

export type NewConference = Partial<ConferenceData> & {
  temporary?: boolean;
  /** Starts it at once. */
  active?: boolean;
  recording?: boolean;
  recordProtocols?: boolean;
};

export type ConferenceChanges = Partial<ConferenceData> & {
  /** In seconds since the epoch. Sent only together with `shutdown`. */
  stopTime?: number;
  shutdown?: boolean;
  showSelfVideo?: boolean;
};

export type TemporaryConference = {
  description: string;
  participants: string[];
  active?: boolean;
  /** `date` in seconds since the epoch; with `call` the server then calls everybody. */
  schedules?: { duration: number; date: number; call: boolean }[];
};

export type ConferenceListEntry = {
  number: string;
  description: string;
  active: boolean;
  temporary: boolean;
  shutdown?: boolean;
  startTime: number | null;
  stopTime: number | null;
  schedules: { date: number; duration?: number }[] | null;
  participants?: { online: number; total: number };
};

export type ConferencesByRole = { moderator: ConferenceListEntry[]; participant: ConferenceListEntry[] };

/** What a form for a new conference begins with. */
export type ConferenceCreateInfo = {
  defaultSetting: ConferenceOptions;
  /** The first one is the user. */
  moderators: ConnectionCandidate[];
  pin: string | number | null;
  email: string;
  emailEnabled: boolean;
  permanentConferenceExists: boolean;
};

export type ConnectionCandidate = { number: string; description: string };

export type ConferenceFeatures = {
  hasChat: boolean;
  allowRequestWord: boolean;
  allowSpectators: boolean;
  videoWatermark: boolean;
  allowWhiteboard: boolean;
  allowReactions: boolean;
  allowRemoteControl: boolean;
  /** The conference can show a browser that runs on the server. */
  surfoEnabled: boolean;
};

export enum EParticipantsExposureMode {
  SHOW_NONE_PARTICIPANT = 0,
  SHOW_ONLY_VISIBLE_PARTICIPANTS = 1,
  SHOW_ALL_EXCEPT_HIDDEN_PARTICIPANTS = 2,
  SHOW_ALL_PARTICIPANTS = 3,
}

export const OFF_PERIPHERY_MODE = 0;
export const DUPLEX_PERIPHERY_MODE = 1;
