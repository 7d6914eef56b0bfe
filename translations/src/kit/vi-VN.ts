/*
 * Vietnamese wording that the application channel uses in place of, or in addition to, the shared
 * catalogues.
 */
import type { KitTexts } from './kitTexts';

/**
 * `viVN` is registered under the locale key `vi-VN`, as a hyphen cannot stand in an identifier.
 */
export const viVN = {
  settings: {
    autoPictureInPictureHint:
      'Tự động hiện video cuộc gọi hoặc bản trình bày trong cửa sổ riêng khi cửa sổ ứng dụng được thu nhỏ hoặc bị ẩn.',
  },
  actions: {
    recordingMicrophoneToFile: 'Ghi âm từ micrô vào tệp',
  },
  terms: {
    callWindowSettings: 'Cửa sổ trong cuộc gọi',
    autoPictureInPicture: 'Tự động mở hình trong hình',
    authorizeInfo: 'Dùng tài khoản trên máy chủ Pelora',
  },
  errors: {
    failedToCreateFile: 'Không thể tạo tệp. Hãy thử chọn vị trí khác cho tệp',
  },
} satisfies KitTexts;
