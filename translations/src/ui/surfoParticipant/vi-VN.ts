/*
 * Gives the Vietnamese labels of the form that adds a participant by link, and the messages for
 * input it refuses.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * Both rates begin with "Tốc độ", so the words after it must keep the stream speed (luồng video)
 * apart from the frame rate (khung hình).
 */
export const viVN = {
  addSurfoParticipantTitle: 'Thêm người tham gia Surfo',
  surfoParticipantUri: 'Liên kết',
  surfoParticipantDescription: 'Mô tả',
  surfoParticipantSpeed: 'Tốc độ luồng video',
  surfoParticipantResolution: 'Độ phân giải luồng video',
  surfoParticipantFps: 'Tốc độ khung hình',
  surfoParticipantAuto: 'Tự động',
  surfoParticipantInvalidUri: 'Nhập liên kết bắt đầu bằng http:// hoặc https://',
  surfoParticipantTitleMaxLength: 'Mô tả không được vượt quá 130 ký tự',
  surfoParticipantTitleForbiddenSymbol: 'Mô tả không được chứa ký tự =',
  remoteBrowserSession: 'Phiên',
  remoteBrowserAddress: 'Địa chỉ',
  remoteBrowserForward: 'Tiến',
  remoteBrowserReload: 'Tải lại',
  remoteBrowserExpand: 'Mở rộng',
  remoteBrowserReleaseKeys: 'Giữ phím Esc để lấy lại bàn phím',
} satisfies Texts<typeof en>;
