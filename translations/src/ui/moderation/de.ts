/*
 * Gives the German texts for moderating a conference: the actions of a moderator and the state of
 * a participant's devices.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * "Eingeschaltet" tells a state and "einschalten" names an action, so the two forms must not be
 * swapped. Texts with "auf dem Server" mean a device switched off there, as opposed to by the
 * participant. Rejecting a request to speak is worded as lowering the hand.
 */
export const de = {
  confirmWordRequest: 'Wort erteilen',
  rejectWordRequest: 'Hand senken',
  confirmWordRequestAll: 'Allen das Wort erteilen',
  rejectWordRequestAll: 'Alle Hände senken',
  makeParticipant: 'Zum Teilnehmer machen',
  makeSpectator: 'Zum Zuschauer machen',
  makeParticipantAll: 'Alle zu Teilnehmern machen',
  makeSpectatorAll: 'Alle zu Zuschauern machen',
  removeParticipant: 'Teilnehmer entfernen',
  disconnectParticipant: 'Trennen',
  microphoneOn: 'Mikrofon eingeschaltet',
  microphoneOff: 'Mikrofon ausgeschaltet',
  userMicrophoneIsMuted: 'Der Teilnehmer hat sein Mikrofon ausgeschaltet',
  microphoneIsMutedOnTheServer: 'Mikrofon auf dem Server ausgeschaltet',
  cameraOn: 'Kamera eingeschaltet',
  cameraOff: 'Kamera ausgeschaltet',
  userCameraIsMuted: 'Kamera vom Teilnehmer ausgeschaltet',
  cameraIsMutedOnTheServer: 'Kamera auf dem Server ausgeschaltet',
  micOnAllConferenceParticipants: 'Mikrofone der Gruppe einschalten',
  muteAllConferenceParticipants: 'Mikrofone der Gruppe ausschalten',
  participantEnableModerationRights: 'Moderatorrechte erteilen',
  participantDisableModerationRights: 'Moderatorrechte entziehen',
  participantCall: 'Anrufen',
  participantCallAll: 'Alle verbinden',
} satisfies Texts<typeof en>;
