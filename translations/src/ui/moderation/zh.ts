/*
 * Gives the Chinese texts for moderating a conference: the actions of a moderator and the state of
 * a participant's devices.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * 已 marks a state: 已打开 means that a device is on, 打开 alone is the action. 在服务器上 tells a device
 * switched off on the server from one that the participant switched off.
 */
export const zh = {
  confirmWordRequest: '准许发言',
  rejectWordRequest: '放下手',
  confirmWordRequestAll: '准许所有人发言',
  rejectWordRequestAll: '放下所有人的手',
  makeParticipant: '设为参会者',
  makeSpectator: '设为观众',
  makeParticipantAll: '将所有人设为参会者',
  makeSpectatorAll: '将所有人设为观众',
  removeParticipant: '移除参会者',
  disconnectParticipant: '断开连接',
  microphoneOn: '麦克风已打开',
  microphoneOff: '麦克风已关闭',
  userMicrophoneIsMuted: '参会者已关闭麦克风',
  microphoneIsMutedOnTheServer: '麦克风已在服务器上关闭',
  cameraOn: '摄像头已打开',
  cameraOff: '摄像头已关闭',
  userCameraIsMuted: '参会者已关闭摄像头',
  cameraIsMutedOnTheServer: '摄像头已在服务器上关闭',
  micOnAllConferenceParticipants: '打开全组的麦克风',
  muteAllConferenceParticipants: '关闭全组的麦克风',
  participantEnableModerationRights: '授予主持人权限',
  participantDisableModerationRights: '取消主持人权限',
  participantCall: '呼叫',
  participantCallAll: '连接所有人',
} satisfies Texts<typeof en>;
