/*
 * Holds the Vietnamese navigation labels under the ids of the English table, used only as a type.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * Named `viVN` because an identifier can't hold the hyphen of `vi-VN`. The labels wrap at their
 * spaces, without soft hyphens.
 */
export const viVN = {
  navigationHome: 'Trang chủ',
  navigationProfile: 'Hồ sơ',
  navigationChat: 'Trò chuyện',
  navigationQuillo: 'Quillo',
  navigationCallHistory: 'Lịch sử cuộc gọi',
  navigationParticipants: 'Người tham gia',
  navigationSettings: 'Cài đặt',
  navigationAudioChannels: 'Kênh âm thanh',
  navigationContacts: 'Liên hệ',
  navigationStreams: 'Phát trực tiếp',
  navigationDialpad: 'Quay số',
  navigationPinCode: 'Mã PIN',
  navigationDtmf: 'Lệnh DTMF',
} satisfies Texts<typeof en>;
