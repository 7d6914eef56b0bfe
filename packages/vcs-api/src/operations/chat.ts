/*
 * Reads, writes and deletes the messages of a conference's chat, and switches the chat on or off.
 * Most calls can be aborted; `requestAddMessageToChat` gives a plain promise. The message calls
 * share one address, which `getApiUrlByAuth` also builds in full for a given server.
 */
import type { JsonAnswer } from '@pelora/fetch-json';

import { toServerBaseUrl } from '../transport/address';
import { abortable, promised } from '../transport/operation';

export type ChatMessage = {
  id: string | number;
  message: string;
  displayName: string;
  isYourMessage: boolean;
  /** In seconds since the epoch. */
  timestamp: number;
};

type InConference = { conference: string };

const toggleChat = abortable('PATCH', '/api/v1/webcast/:conference', {
  // Sends the one field `chat`, so the PATCH names no other webcast setting.
  body: ({ isEnabled }: { isEnabled: boolean }) => ({ chat: isEnabled }),
});

export const getApiUrlByAuth = ({ serverUrl }: { serverUrl: string }) =>
  `${toServerBaseUrl(serverUrl)}/api/v1/messages`;

export const chatOperations = {
  /** The messages after `lastID`. The headers tell of the whole chat: X-Pelora-Total, -Last-ID, -Ban and -Online. */
  requestMessages: abortable('GET', '/api/v1/messages/:conference', {
    // Only an absent `lastID` gets the default; a 0 is sent as 0.
    query: ({ lastID = '' }: { lastID?: string | number }) => ({ last: lastID }),
    // Returns the whole answer and not just the messages, because the counts stand in its headers.
    read: (answer: JsonAnswer<{ data: { messages: ChatMessage[] } }>) => answer,
  }),
  requestSendMessage: abortable('POST', '/api/v1/messages', {
    body: ({ conference, text }: InConference & { text: string }) => ({ conference, message: text }),
    read: ({ json }: JsonAnswer<{ data: { message: ChatMessage } }>) => json.data.message,
  }),
  requestDeleteMessage: abortable('DELETE', '/api/v1/messages/:conference/:id'),
  requestDeleteAllMessages: abortable('DELETE', '/api/v1/messages/delete_all', {
    // The path is fixed here, unlike that for a single message, so the body has to say which
    // conference is to be emptied.
    body: ({ conference }: InConference) => ({ conference }),
  }),
  requestGetName: abortable('GET', '/api/v1/messages/display_name'),
  /** The name that the user's messages stand under. */
  requestSetName: abortable('POST', '/api/v1/messages/display_name', {
    body: ({ name }: { name: string }) => ({ value: name }),
  }),
  requestIsEnabledChat: abortable('GET', '/api/v1/chat/:conference', {
    hasReferrer: true,
    read: ({ json }: JsonAnswer<{ chat: boolean }>) => json.chat,
  }),
  requestToggleChat: (call: Parameters<typeof toggleChat>[0]) => toggleChat(call),
};

/**
 * Posts to the same address as `requestSendMessage`, but takes the text as `message` instead of
 * `text` and doesn't unwrap the stored message from the answer.
 */
export const requestAddMessageToChat = promised('POST', '/api/v1/messages', {
  body: ({ conference, message }: InConference & { message: string }) => ({ conference, message }),
});
