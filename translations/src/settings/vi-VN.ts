/*
 * Holds the Vietnamese texts of the settings under the ids of the English table, which is needed
 * only as a type. Headings stand without a full stop and hints end with one. No text contains a
 * brace or a straight apostrophe, so `createMessageFormatter` hands each back unchanged before any
 * ICU parsing.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * The export is `viVN`, since `vi-VN` is no valid identifier. The first two hints ask a question
 * ("Hỏi có … không") about ending the call or leaving the conference, while the other
 * confirmations use "Yêu cầu xác nhận trước khi" for the action itself. The curly quotation marks
 * “ ” enclose names of choices and have to match their labels. They are ordinary characters to
 * both the string literal and the formatter, unlike the straight apostrophe.
 */
export const viVN = {
  confirmEndCallHint:
    'Hỏi có kết thúc cuộc gọi hiện tại không trước khi gọi cuộc khác hoặc chuyển sang phát trực tiếp.',
  confirmHangUpHint: 'Hỏi có rời hội nghị không khi đóng ứng dụng hoặc bắt đầu cuộc gọi nhóm.',
  confirmStartOutgoingCallHint: 'Yêu cầu xác nhận trước khi bắt đầu cuộc gọi đi.',
  confirmChangeLayoutHint: 'Yêu cầu xác nhận trước khi thay đổi bố cục cho mọi người tham gia hội nghị.',
  confirmRemoveConnectionProfileHint: 'Yêu cầu xác nhận trước khi xóa hồ sơ kết nối.',
  confirmLogoutHint: 'Yêu cầu xác nhận trước khi đăng xuất khỏi tài khoản.',
  confirmClearHistoryHint: 'Yêu cầu xác nhận trước khi xóa lịch sử cuộc gọi.',
  confirmClearChatHint: 'Yêu cầu xác nhận trước khi xóa nội dung trò chuyện.',
  confirmRemoveHistoryItemHint: 'Yêu cầu xác nhận trước khi xóa mục đã chọn khỏi lịch sử cuộc gọi.',
  confirmRemoveContactHint: 'Yêu cầu xác nhận trước khi xóa liên hệ.',
  confirmStopAndRemoveConferenceHint:
    'Yêu cầu xác nhận trước khi dừng và xóa hội nghị tạm thời. Mọi người tham gia sẽ bị ngắt kết nối.',
  confirmStopConferenceHint:
    'Yêu cầu xác nhận trước khi dừng hội nghị đối với mọi người tham gia. Bản thân hội nghị vẫn được giữ lại.',
  confirmRemoveConferenceHint: 'Yêu cầu xác nhận trước khi xóa hội nghị.',
  settingsCalls: 'Cuộc gọi',
  settingsDuringCall: 'Trong cuộc gọi',
  settingsAutoAnswer: 'Tự động trả lời',
  settingsCallNotification: 'Thông báo cuộc gọi',
  settingsLaunchAndClose: 'Khởi động và đóng',
  settingsAutomaticDisplay: 'Tự động hiển thị',
  settingsConfirmations: 'Xác nhận',
  settingsConfirmationsHint: 'Yêu cầu xác nhận trước khi thực hiện các thao tác đã chọn.',
  autoRunHint: 'Khởi động ứng dụng khi đăng nhập vào hệ thống.',
  autoRunNotAvailable: 'Trên hệ thống này, ứng dụng không thể tự khởi động.',
  minimizeOnCloseHint: 'Thu nhỏ ứng dụng khi đóng cửa sổ.',
  autoPictureInPictureHint:
    'Video cuộc gọi hoặc bản trình bày có thể tự động mở trong cửa sổ riêng khi ứng dụng được thu nhỏ hoặc bị ẩn.',
  autoPictureInPictureAlwaysHint: '“Luôn luôn” bật tính năng này cho mọi cuộc gọi.',
  autoPictureInPictureNeverHint: '“Không bao giờ” tắt tính năng tự động mở.',
  autoPictureInPicturePresentingHint:
    '“Khi trình bày” chỉ bật tính năng này khi bạn đang chia sẻ bản trình bày của mình.',
  presentationFullscreenHint: 'Hiện bản trình bày nhận được ở chế độ toàn màn hình.',
  autoOpenChatHint: 'Tự động mở khung trò chuyện trong cuộc gọi.',
  autoOpenParticipantsHint: 'Tự động mở danh sách người tham gia trong cuộc gọi.',
  alwaysOnTopInCallHint: 'Giữ cửa sổ ứng dụng phía trên các cửa sổ khác trong cuộc gọi.',
  autoAnswerHint: 'Tự động trả lời cuộc gọi đến.',
  autoMuteHint: 'Tắt micrô sau khi tự động trả lời.',
  autoFullscreenHint: 'Hiện cuộc gọi toàn màn hình khi tự động trả lời.',
  ringtoneHint: 'Phát nhạc chuông khi có cuộc gọi đến.',
  hardwareNotificationHint: 'Dùng thiết bị đã kết nối để thông báo cuộc gọi.',
  serialPortHint: 'Cổng kết nối với thiết bị thông báo.',
  enableHardwareNotification: 'Bật thông báo bằng thiết bị',
} satisfies Texts<typeof en>;
