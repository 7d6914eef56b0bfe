/*
 * Pairs the events of a presentation with their payloads, a track for all but `failed`, which
 * carries an `Error`, and lists their names.
 */
import { listNames } from './listNames';

/** The track is the one presented. */
export type PresentationEvents = {
  start: MediaStreamTrack;
  started: MediaStreamTrack;
  updating: MediaStreamTrack;
  updated: MediaStreamTrack;
  end: MediaStreamTrack;
  ended: MediaStreamTrack;
  failed: Error;
};

export const PRESENTATION_EVENT_NAMES = listNames<PresentationEvents>()([
  'start',
  'started',
  'updating',
  'updated',
  'end',
  'ended',
  'failed',
]);
