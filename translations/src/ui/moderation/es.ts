/*
 * Gives the Spanish texts for moderating a conference: the actions of a moderator and the state of
 * a participant's devices.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * The participle "activado" tells a state, while the infinitive "activar" names an action. A muted
 * device has two texts, which tell whether the participant or the server switched it off.
 * participantCallAll speaks of connecting everyone, though participantCall for one person says to
 * call.
 */
export const es = {
  confirmWordRequest: 'Dar la palabra',
  rejectWordRequest: 'Bajar la mano',
  confirmWordRequestAll: 'Dar la palabra a todos',
  rejectWordRequestAll: 'Bajar todas las manos',
  makeParticipant: 'Convertir en participante',
  makeSpectator: 'Convertir en espectador',
  makeParticipantAll: 'Convertir a todos en participantes',
  makeSpectatorAll: 'Convertir a todos en espectadores',
  removeParticipant: 'Quitar al participante',
  disconnectParticipant: 'Desconectar',
  microphoneOn: 'Micrófono activado',
  microphoneOff: 'Micrófono desactivado',
  userMicrophoneIsMuted: 'Micrófono desactivado por el participante',
  microphoneIsMutedOnTheServer: 'Micrófono desactivado en el servidor',
  cameraOn: 'Cámara activada',
  cameraOff: 'Cámara desactivada',
  userCameraIsMuted: 'Cámara desactivada por el participante',
  cameraIsMutedOnTheServer: 'Cámara desactivada en el servidor',
  micOnAllConferenceParticipants: 'Activar los micrófonos del grupo',
  muteAllConferenceParticipants: 'Desactivar los micrófonos del grupo',
  participantEnableModerationRights: 'Conceder permisos de moderación',
  participantDisableModerationRights: 'Retirar los permisos de moderación',
  participantCall: 'Llamar',
  participantCallAll: 'Conectar a todos',
} satisfies Texts<typeof en>;
