/*
 * Holds the Chinese navigation labels under the ids of the English table, used only as a type.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * No soft hyphens are needed: a line of Chinese may break between characters.
 */
export const zh = {
  navigationHome: '主页',
  navigationProfile: '个人资料',
  navigationChat: '聊天',
  navigationQuillo: 'Quillo',
  navigationCallHistory: '通话记录',
  navigationParticipants: '参会者',
  navigationSettings: '设置',
  navigationAudioChannels: '音频通道',
  navigationContacts: '联系人',
  navigationStreams: '直播',
  navigationDialpad: '拨号',
  navigationPinCode: 'PIN 码',
  navigationDtmf: 'DTMF 命令',
} satisfies Texts<typeof en>;
