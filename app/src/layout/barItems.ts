/*
 * Describes the bar's items as plain data, with no live values in it. Counters and badges are
 * given by name, and the bar looks these names up in its props; routes are given by id and looked
 * up in the navigation store. The order of the list is the order on the screen.
 */
import { type MessageDescriptor, messagesDescriptors as texts } from '@pelora/translations';

import { routes } from '../navigation';

/**
 * These names are the keys of the bar's counters prop, so a name added here must also be supplied
 * wherever the bar is mounted.
 */
export type BarCounter =
  'participants' | 'conferenceParticipants' | 'sessionConferenceParticipants' | 'streamParticipants' | 'streams';
/**
 * Each name is at the same time the name of a component prop of the bar, through BarSlots.
 */
export type BarBadge = 'UserChatBadge' | 'SessionChatBadge' | 'StreamChatBadge' | 'QuilloBadge';

export type BarItem = {
  route: { id: string };
  icon: string;
  label: MessageDescriptor;
  /** The number in its corner. */
  counter?: BarCounter;
  /** A badge that counts for itself. */
  badge?: BarBadge;
  /**
   * The divider belongs to the item above it and disappears with it.
   */
  isDividerAfter?: boolean;
};

/**
 * Spread into five items that differ in route and counter; the peer-to-peer one has no counter.
 */
const participants = { icon: 'group', label: texts.navigationParticipants };
const chat = { icon: 'chat', label: texts.navigationChat };
/**
 * Includes the divider, so with both routes available each of the two items is followed by one.
 */
const tones = { icon: 'spoke', label: texts.navigationDtmf, isDividerAfter: true };
const pin = { icon: 'dialpad', label: texts.navigationPinCode };

/** From top to bottom. Each is drawn while its route is available. */
export const BAR_ITEMS: readonly BarItem[] = [
  { route: routes.PARTICIPANTS_ROUTE, ...participants, counter: 'participants' },
  { route: routes.CONFERENCE_PARTICIPANTS_ROUTE, ...participants, counter: 'conferenceParticipants' },
  { route: routes.SESSION_CONFERENCE_PARTICIPANTS_ROUTE, ...participants, counter: 'sessionConferenceParticipants' },
  { route: routes.USER_CHAT_ROUTE, ...chat, badge: 'UserChatBadge' },
  { route: routes.SESSION_CHAT_ROUTE, ...chat, badge: 'SessionChatBadge' },
  { route: routes.STREAM_CHAT_ROUTE, ...chat, badge: 'StreamChatBadge', isDividerAfter: true },
  { route: routes.STREAM_PARTICIPANTS_ROUTE, ...participants, counter: 'streamParticipants' },
  { route: routes.USER_DTMF_DIALPAD_ROUTE, ...tones },
  { route: routes.SESSION_DTMF_DIALPAD_ROUTE, ...tones },
  { route: routes.INTERPRETER_ROUTE, icon: 'language', label: texts.navigationSettings },
  { route: routes.CHANNEL_SETTINGS_ROUTE, icon: 'interpreter_mode', label: texts.navigationAudioChannels },
  { route: routes.PARTICIPANTS_PEER_TO_PEER_ROUTE, ...participants },
  { route: routes.USER_PURGATORY_ROUTE, ...pin },
  { route: routes.SESSION_PURGATORY_ROUTE, ...pin },
  { route: routes.DIALPAD_ROUTE, icon: 'dialpad', label: texts.navigationDialpad },
  { route: routes.QUILLO_ROUTE, icon: 'forum', label: texts.navigationQuillo, badge: 'QuilloBadge' },
  { route: routes.CONTACTS_ROUTE, icon: 'perm_contact_calendar', label: texts.navigationContacts },
  { route: routes.CALL_HISTORY_ROUTE, icon: 'history', label: texts.navigationCallHistory },
  { route: routes.STREAMS_ROUTE, icon: 'video_library', label: texts.navigationStreams, counter: 'streams' },
];
