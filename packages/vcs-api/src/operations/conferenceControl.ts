/*
 * Steers a running conference: start and stop, layout, lecturer, presentation, recording, player,
 * webcast and interpretation channels. Each entry is a table row of method, path and body, and the
 * request itself is made by `abortable` or `promised`. The choice between the two matters to
 * callers: the first gives a request that can be aborted, the second a plain promise.
 */
import type { JsonAnswer } from '@pelora/fetch-json';

import { abortable, promised } from '../transport/operation';

/** Codes of the server's layouts. */
export enum EMosaics {
  MOSAIC_AUTO = '108',
  MOSAIC_AUTO_EQUAL = '105',
  MOSAIC_AUTO_FOCUS = '106',
}

/**
 * Open to whatever settings the server knows; `chat` is the one field with a fixed type.
 */
export type WebcastSettings = Readonly<Record<string, unknown>> & { chat?: boolean };

/** A channel of interpretation, or the conference's own sound, the floor. */
export type AudioChannel = { number: string | number; title: string; tag: string; floor: boolean; enabled: boolean };
export type AudioChannels = { public: AudioChannel[]; private: AudioChannel[] };

export type InConference = { conference: string };
type OfParticipant = InConference & { participant: string };

/**
 * Picks out the conference, so that other fields of the call, such as the server's address or the
 * token, don't end up in the body. `participantBody` does the same with one field more.
 */
const body = ({ conference }: InConference) => ({ conference });
const participantBody = ({ conference, participant }: OfParticipant) => ({ conference, participant });

export const conferenceControlOperations = {
  requestStartConference: abortable('POST', '/api/v1/start_conference', { body }),
  requestStopConference: abortable('POST', '/api/v1/stop_conference', {
    body,
    read: ({ json }: JsonAnswer<{ data: { stopConference: unknown } }>) => json.data.stopConference,
  }),
  requestChangeConferenceMosaic: abortable('POST', '/api/v1/mosaic', {
    // A string enum doesn't accept its bare texts, so the type allows both: `EMosaics.MOSAIC_AUTO`
    // and '108' send the same.
    body: ({ conference, mosaic }: InConference & { mosaic: EMosaics | `${EMosaics}` }) => ({ conference, mosaic }),
  }),
  requestEnableLecturerMode: abortable('POST', '/api/v1/enable_lecturer_mode', { body }),
  requestDisableLecturerMode: abortable('POST', '/api/v1/disable_lecturer_mode', { body }),
  requestSetLecturer: promised('POST', '/api/v1/appoint_lecturer', { body: participantBody }),
  requestEnablePresentation: promised('POST', '/api/v1/enable_presentation', { body }),
  requestDisablePresentation: promised('POST', '/api/v1/disable_presentation', { body }),
  requestStartRecording: promised('POST', '/api/v1/start_recording', { body }),
  requestStopRecording: promised('POST', '/api/v1/stop_recording', { body }),
  requestSetPlayerToConference: promised('POST', '/api/v1/players', {
    body: ({ conference, video, loop }: InConference & { video: string; loop: boolean }) => ({
      conference,
      video,
      loop,
    }),
  }),
  requestEnablePvp: promised('POST', '/api/v1/enable_pvp', { body: participantBody }),
  requestDisableWebcast: promised('POST', '/api/v1/disable_webcast', { body }),
  requestWebcastStatus: promised('POST', '/api/v1/webcast_status', { body }),
  requestUpdateWebcastSettingsFromToken: promised('PATCH', '/api/v1/webcast/:conference', {
    // The settings are the body themselves, with no wrapper around them; the conference goes into
    // the path. The chat's `toggleChat` patches the same path with `chat` alone.
    body: ({ data }: { data: WebcastSettings }) => data,
  }),
  requestAudioChannels: promised('GET', '/api/v2/conference/:conference/audioChannels', {
    read: ({ json }: JsonAnswer<AudioChannels>) => json,
  }),
  requestSetAudioChannels: promised('PATCH', '/api/v2/conference/:conference/audioChannels', {
    // Either list may be left out, and the body then doesn't mention it. The channels have the
    // same shape as in the answer of `requestAudioChannels`, so a list read there can be changed
    // and sent back.
    body: ({ audioChannels }: { audioChannels: Partial<AudioChannels> }) => audioChannels,
  }),
};
