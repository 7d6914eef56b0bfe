import type { KitTexts } from './kitTexts';

// The traditional characters are meant: the toasts of these texts show them, the notification list does not.
export const zh = {
  settings: {
    autoPictureInPictureHint: '应用窗口最小化或隐藏时，自动在单独的窗口中显示通话视频或演示。',
  },
  actions: {
    confirmEndCall: '結束目前的通話？',
    recordingMicrophoneToFile: '将麦克风录音保存到文件',
    warningLowFpsBlurMode: '您的电脑因虚化背景而变慢。关闭此功能？',
  },
  terms: {
    callWindowSettings: '通话窗口',
    autoPictureInPicture: '自动打开画中画',
    authorizeInfo: '使用 Pelora 服务器账号',
    edit: '修改',
    theConferenceWasSuccessfullyExtended: '会议已延长',
    userRaisedHisHand: '{userName} 已舉手',
  },
  errors: {
    failedToCreateFile: '无法创建文件。请为文件选择其他位置',
    insufficientLicenses: '許可證不足',
  },
} satisfies KitTexts;
