/*
 * Gives the French texts for moderating a conference: the actions of a moderator and the state of
 * a participant's devices.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * "Activé" tells a state and "activer" names an action, one letter apart, so take care when
 * editing. "Par le participant" and "sur le serveur" say where a device was switched off. The
 * texts that switch many microphones speak of the group, though their ids speak of all
 * participants.
 */
export const fr = {
  confirmWordRequest: 'Donner la parole',
  rejectWordRequest: 'Baisser la main',
  confirmWordRequestAll: 'Donner la parole à tous',
  rejectWordRequestAll: 'Baisser toutes les mains',
  makeParticipant: 'Passer en participant',
  makeSpectator: 'Passer en spectateur',
  makeParticipantAll: 'Passer tout le monde en participant',
  makeSpectatorAll: 'Passer tout le monde en spectateur',
  removeParticipant: 'Retirer le participant',
  disconnectParticipant: 'Déconnecter',
  microphoneOn: 'Micro activé',
  microphoneOff: 'Micro désactivé',
  userMicrophoneIsMuted: 'Micro désactivé par le participant',
  microphoneIsMutedOnTheServer: 'Micro désactivé sur le serveur',
  cameraOn: 'Caméra activée',
  cameraOff: 'Caméra désactivée',
  userCameraIsMuted: 'Caméra désactivée par le participant',
  cameraIsMutedOnTheServer: 'Caméra désactivée sur le serveur',
  micOnAllConferenceParticipants: 'Activer les micros du groupe',
  muteAllConferenceParticipants: 'Désactiver les micros du groupe',
  participantEnableModerationRights: 'Accorder les droits de modération',
  participantDisableModerationRights: 'Retirer les droits de modération',
  participantCall: 'Appeler',
  participantCallAll: 'Connecter tout le monde',
} satisfies Texts<typeof en>;
