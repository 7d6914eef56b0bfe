/*
 * Gives the Russian texts for moderating a conference: the actions of a moderator and the state of
 * a participant's devices.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * "Включён" tells a state, while "включить" names an action. A device switched off by the
 * participant is worded with the participant as the subject, and one switched off on the server
 * with "на сервере". Removing a participant and disconnecting one are separate actions and need
 * different verbs.
 */
export const ru = {
  confirmWordRequest: 'Дать слово',
  rejectWordRequest: 'Опустить руку',
  confirmWordRequestAll: 'Дать слово всем',
  rejectWordRequestAll: 'Опустить все руки',
  makeParticipant: 'Сделать участником',
  makeSpectator: 'Сделать зрителем',
  makeParticipantAll: 'Сделать всех участниками',
  makeSpectatorAll: 'Сделать всех зрителями',
  removeParticipant: 'Удалить участника',
  disconnectParticipant: 'Отключить',
  microphoneOn: 'Микрофон включён',
  microphoneOff: 'Микрофон выключен',
  userMicrophoneIsMuted: 'Участник выключил микрофон',
  microphoneIsMutedOnTheServer: 'Микрофон выключен на сервере',
  cameraOn: 'Камера включена',
  cameraOff: 'Камера выключена',
  userCameraIsMuted: 'Участник выключил камеру',
  cameraIsMutedOnTheServer: 'Камера выключена на сервере',
  micOnAllConferenceParticipants: 'Включить микрофоны всей группы',
  muteAllConferenceParticipants: 'Выключить микрофоны всей группы',
  participantEnableModerationRights: 'Дать права модератора',
  participantDisableModerationRights: 'Отозвать права модератора',
  participantCall: 'Позвонить',
  participantCallAll: 'Подключить всех',
} satisfies Texts<typeof en>;
