/*
 * Translates between the server's conference records and the form's flat values, in both
 * directions and without keeping state. The mappers from the server run after a load, the request
 * builders before a save. Two names cross over: the server's description is the form's name, and
 * its longDescription is the form's description. The server stores temporary where the form has
 * permanent, so that flag is negated on the way in and out.
 */
import type {
  ConferenceCreateInfo,
  ConferenceData,
  ConferenceRecord,
  NewConference,
  ParticipantRecord,
} from '@pelora/vcs-api';

import type { ConferenceFormState } from '../fields/ConferenceFormFields';
import { type ConferenceFormParticipant, ConferenceFormParticipantStatus as Status } from '../fields/memberSections';
import { splitEmails } from '../fields/sections';
import { toConferenceSchedule, toServerConferenceSchedule } from '../schedule/serverSchedule';

type ServerSwitches = ConferenceCreateInfo['defaultSetting'];

/**
 * Three switches may be absent from the record; they fall back to false so that the form has a
 * definite boolean.
 */
const toConferenceFormSettings = (settings: ServerSwitches) => ({
  isOpenConference: settings.openConference,
  isCustomLayoutLecturer: settings.customLayoutLecturer,
  isShowParticipantsWithoutVideo: settings.partsWithoutVideo,
  isMicOffOnEntry: settings.micOff,
  isShowParticipantLabels: settings.displayWatermark,
  isEnableChat: settings.chat,
  isAllowRequestWord: settings.allowRequestWord ?? false,
  isAllowReactions: settings.allowReactions ?? false,
  isAllowWhiteboard: settings.allowWhiteboard ?? false,
});

const toServerConferenceSettings = (values: ConferenceFormState): ServerSwitches => ({
  openConference: values.isOpenConference,
  customLayoutLecturer: values.isCustomLayoutLecturer,
  partsWithoutVideo: values.isShowParticipantsWithoutVideo,
  displayWatermark: values.isShowParticipantLabels,
  micOff: values.isMicOffOnEntry,
  allowRequestWord: values.isAllowRequestWord,
  allowReactions: values.isAllowReactions,
  allowWhiteboard: values.isAllowWhiteboard,
  chat: values.isEnableChat,
});

export function fromConferenceCreateInfo(info: ConferenceCreateInfo) {
  // The first moderator is taken as the creator. With an empty list user is undefined, which gives
  // no creator and no moderators.
  const [user] = info.moderators;
  return {
    ...toConferenceFormSettings(info.defaultSetting),
    creator: user && { number: user.number, name: user.description, status: Status.REGISTERED },
    moderators: user ? [user.number] : [],
    pin: String(info.pin ?? ''),
    organizerEmail: info.email,
    isEnableEmailService: info.emailEnabled,
    isNotExistPermanentConference: !info.permanentConferenceExists,
  };
}

/**
 * The invited addresses become one text, such as 'a, b', which toConferenceRequest splits again
 * with splitEmails. A missing PIN or long description becomes an empty string, so that the fields
 * hold text.
 */
export const fromServerConference = ({ settings, ...conference }: ConferenceRecord) => ({
  ...toConferenceFormSettings(settings),
  conferenceNumber: conference.number,
  name: conference.description,
  description: conference.longDescription ?? '',
  isPermanentConference: !conference.temporary,
  isActive: conference.active,
  pin: String(settings.pin ?? ''),
  organizerEmail: settings.creatorEmail,
  invitedEmails: settings.invitedEmails.join(', '),
  schedule: toConferenceSchedule(settings.schedule),
  isNotifyByEmail: settings.sendEmailNotification,
  moderators: settings.moderators,
});

export const toConferenceFormParticipant = (participant: ParticipantRecord): ConferenceFormParticipant => ({
  number: participant.number,
  displayName: participant.displayName,
  watermark: participant.watermark,
  status: participant.isRegistered ? Status.REGISTERED : Status.OFFLINE,
});

/**
 * Used for sending and also for comparing two states of the form when an edit is saved. An empty
 * PIN is sent as null, whereas '1234' becomes the number 1234.
 */
export const toConferenceRequest = (values: ConferenceFormState): ConferenceData => ({
  ...toServerConferenceSettings(values),
  participants: values.participants.map(({ number }) => number),
  moderators: values.moderators,
  description: values.name,
  longDescription: values.description,
  pin: values.pin === '' ? null : Number(values.pin),
  creatorEmail: values.organizerEmail,
  invitedEmails: splitEmails(values.invitedEmails),
  sendEmailNotification: values.isNotifyByEmail,
  schedule: toServerConferenceSchedule(values.schedule),
});

/**
 * The four fields added here are absent from toConferenceRequest, so an edit, which is built from
 * that function, doesn't send them.
 */
export const toCreateConferenceRequest = (values: ConferenceFormState): NewConference => ({
  ...toConferenceRequest(values),
  temporary: !values.isPermanentConference,
  active: values.isStartImmediately,
  recording: values.isEnableRecording,
  recordProtocols: values.isEnableRecordingProtocols,
});
