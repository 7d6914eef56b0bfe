/*
 * Joins a chat's service and its server requests into one object for the stores. Commands to the
 * running chat go to `chatService`, while requests about a conference go through `#inConference`,
 * which reads the current number at the moment of the call. Incoming messages are turned into the
 * chat's own records on their way to the callback.
 */
import type { AbortableRequest } from '@pelora/async';
import { hasAborted } from '@pelora/fetch-json';
import { noop } from '@pelora/utils';
import type { ChatMessage as ServerMessage } from '@pelora/vcs-api';

import type { BoundChatApi, ChatMessage } from '../contracts';
import type { ChatService } from '../service/ChatService';
import type { ChatNotificationsAdapter } from './ChatNotificationsAdapter';

export type ChatServerOptions = {
  chatService: ChatService;
  notificator: Pick<ChatNotificationsAdapter, 'showConfirmClearChat' | 'hideConfirmClearChat'>;
  getConference: () => string | undefined;
  serverApi: BoundChatApi;
};

/** One record that isn't as promised must not break the whole feed. */
const toText = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value) : '');

/**
 * Ids become strings, so later comparisons must use strings too. The timestamp is multiplied by a
 * thousand, as from seconds to milliseconds: 1700 becomes 1700000.
 */
const toChatMessage = ({ id, isYourMessage, message, timestamp, displayName }: ServerMessage): ChatMessage => ({
  id: String(id),
  my: isYourMessage,
  text: toText(message),
  timestamp: timestamp * 1000,
  title: toText(displayName),
});

/**
 * Gives a failure known beforehand the shape of a real request, so callers handle it on their
 * usual error path. There is nothing to abort.
 */
const rejectedRequest = (text: string): AbortableRequest<never> => ({
  promise: Promise.reject(new Error(text)),
  abort: noop,
});

/** What the stores of one chat ask of its service and its server. */
export class ChatServerApi {
  readonly #options: ChatServerOptions;

  constructor(options: ChatServerOptions) {
    this.#options = options;
  }

  get #chatAPI() {
    return this.#options.serverApi.chatAPI;
  }

  hasAbortedError = (error: unknown): boolean => hasAborted(error);

  /**
   * Without a conference this does nothing.
   */
  startChat(): void {
    const conference = this.#options.getConference();
    if (conference !== undefined) this.#options.chatService.start({ conference });
  }

  stopChat = () => this.#options.chatService.stop();
  onBan = (callback: () => void) => this.#options.chatService.onBan(callback);
  onLiftBan = (callback: () => void) => this.#options.chatService.onLiftBan(callback);
  onError = (callback: (error: unknown) => void) => this.#options.chatService.onError(callback);

  /** A message that has kept its place keeps its record: so the store sees at a glance that a long list has only grown. */
  onReceiveMessages = (callback: (messages: ChatMessage[]) => void) => {
    // Both lists belong to one subscription, so two subscribers never share records.
    let before: readonly ServerMessage[] = [];
    let records: ChatMessage[] = [];
    return this.#options.chatService.onReceiveMessages(({ messages }) => {
      // Compares by identity and by place. After [a, b], the list [a, b, c] reuses two records and
      // converts c; [b, c] converts both anew, since each has moved. `records` still holds the
      // previous result while `map` runs.
      records = messages.map((message, index) =>
        message === before[index] ? records[index]! : toChatMessage(message),
      );
      before = messages;
      callback(records);
    });
  };

  /** Tells whether the server took it. A failure also comes through `onError`. */
  sendMessage = (text: string) => this.#options.chatService.sendMessage(text);
  deleteMessage = (id: string) => void this.#options.chatService.deleteMessage(id);

  requestCheckChat = () => this.#inConference((conference) => this.#chatAPI.requestIsEnabledChat({ conference }));

  /**
   * An empty name is refused here without asking the server.
   */
  requestSetName = (name: string): AbortableRequest<unknown> =>
    name ? this.#chatAPI.requestSetName({ name }) : rejectedRequest('Name is not defined');

  enableChat = () => this.#toggleChat(true);
  disableChat = () => this.#toggleChat(false);

  /** Asks first. A "no" is no failure. */
  clearChat = () =>
    this.#inConference((conference) => {
      const { notificator } = this.#options;
      // What `abort` does changes with the step: it hides the question while that is open, and
      // cancels the request once the user has said yes.
      let abort: () => void = notificator.hideConfirmClearChat;
      const clear = () => {
        const request = this.#chatAPI.requestDeleteAllMessages({ conference });
        abort = request.abort;
        return request.promise;
      };
      // `noop` catches just the "no", as it stands beside `clear` in the same `then`; a failed
      // request still rejects. The returned `abort` is wrapped so that it looks up the current one
      // when called.
      return { promise: notificator.showConfirmClearChat().then<unknown, void>(clear, noop), abort: () => abort() };
    });

  #toggleChat(isEnabled: boolean): AbortableRequest<unknown> {
    return this.#inConference((conference) => this.#chatAPI.requestToggleChat({ conference, isEnabled }));
  }

  #inConference<Result>(request: (conference: string) => AbortableRequest<Result>): AbortableRequest<Result> {
    const conference = this.#options.getConference();
    return conference === undefined ? rejectedRequest('Conference is not defined') : request(conference);
  }
}
