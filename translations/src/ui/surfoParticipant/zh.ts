/*
 * Gives the Chinese labels of the form that adds a participant by link, and the messages for input
 * it refuses.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * 速率 is the stream's speed and 帧率 its frame rate. The limit of 130 characters is fixed in the
 * message.
 */
export const zh = {
  addSurfoParticipantTitle: '添加 Surfo 参会者',
  surfoParticipantUri: '链接',
  surfoParticipantDescription: '描述',
  surfoParticipantSpeed: '视频流速率',
  surfoParticipantResolution: '视频流分辨率',
  surfoParticipantFps: '帧率',
  surfoParticipantAuto: '自动',
  surfoParticipantInvalidUri: '输入以 http:// 或 https:// 开头的链接',
  surfoParticipantTitleMaxLength: '描述不能超过 130 个字符',
  surfoParticipantTitleForbiddenSymbol: '描述不能包含字符 =',
  remoteBrowserSession: '会话',
  remoteBrowserAddress: '地址',
  remoteBrowserForward: '前进',
  remoteBrowserReload: '重新加载',
  remoteBrowserExpand: '放大',
  remoteBrowserReleaseKeys: '按住 Esc 键可收回键盘',
} satisfies Texts<typeof en>;
