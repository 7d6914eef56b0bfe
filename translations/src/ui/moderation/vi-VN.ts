/*
 * Gives the Vietnamese texts for moderating a conference: the actions of a moderator and the state
 * of a participant's devices.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * Verbs do not change their form here, so "đang" is what turns "bật" (switch on) into a state (is
 * on); without it a state would read as an action. "Trên máy chủ" marks a device switched off on
 * the server.
 */
export const viVN = {
  confirmWordRequest: 'Mời phát biểu',
  rejectWordRequest: 'Hạ tay',
  confirmWordRequestAll: 'Mời mọi người phát biểu',
  rejectWordRequestAll: 'Hạ tay của mọi người',
  makeParticipant: 'Chuyển thành người tham gia',
  makeSpectator: 'Chuyển thành khán giả',
  makeParticipantAll: 'Chuyển mọi người thành người tham gia',
  makeSpectatorAll: 'Chuyển mọi người thành khán giả',
  removeParticipant: 'Xóa người tham gia',
  disconnectParticipant: 'Ngắt kết nối',
  microphoneOn: 'Micrô đang bật',
  microphoneOff: 'Micrô đang tắt',
  userMicrophoneIsMuted: 'Người tham gia đã tắt micrô',
  microphoneIsMutedOnTheServer: 'Micrô bị tắt trên máy chủ',
  cameraOn: 'Camera đang bật',
  cameraOff: 'Camera đang tắt',
  userCameraIsMuted: 'Người tham gia đã tắt camera',
  cameraIsMutedOnTheServer: 'Camera bị tắt trên máy chủ',
  micOnAllConferenceParticipants: 'Bật micrô của cả nhóm',
  muteAllConferenceParticipants: 'Tắt micrô của cả nhóm',
  participantEnableModerationRights: 'Cấp quyền điều hành',
  participantDisableModerationRights: 'Thu hồi quyền điều hành',
  participantCall: 'Gọi',
  participantCallAll: 'Kết nối mọi người',
} satisfies Texts<typeof en>;
