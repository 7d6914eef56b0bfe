import { reaction } from 'mobx';

import type { ChatFeature } from '../contracts';
import type { ChatNotificationsAdapter } from './ChatNotificationsAdapter';

export type ChatCoreOptions = ChatFeature & {
  notificator: ChatNotificationsAdapter;
  /** Milliseconds between two checks whether the chat is enabled. */
  requestInterval?: number;
  /** The panel of this chat is on the screen. */
  hasShown: () => boolean;
  /** The user looks at the client. */
  hasFocus: () => Promise<boolean>;
  hasModerator: () => boolean;
  getName: () => string | undefined;
  getServerUrl: () => string | undefined;
  /** None for a guest, who has another number with every connection. */
  getAccountNumber: () => string | undefined;
  getConference: () => string | undefined;
  toChat: () => void;
};

const DEFAULT_REQUEST_INTERVAL = 3000;

type Author = { title: string };
type ChatStartListeners = { onAvailable: (conference: string) => void; onNotAvailable?: () => void };

/** What the stores of one chat ask of the application. */
export class ChatCoreApi {
  readonly #options: ChatCoreOptions;

  constructor(options: ChatCoreOptions) {
    this.#options = options;
  }

  getRequestInterval = () => this.#options.requestInterval ?? DEFAULT_REQUEST_INTERVAL;
  hasShown = () => this.#options.hasShown();
  hasModerator = () => this.#options.hasModerator();
  getName = () => this.#options.getName();

  /** Where and as whom the user writes. It is the same again after a lost call. */
  getPlace(conference: string): string {
    const { getServerUrl, getAccountNumber, getName } = this.#options;
    return JSON.stringify([getServerUrl(), conference, getAccountNumber(), getName()]);
  }

  /** `onAvailable` comes again with each other conference. Returns the end of the subscription. */
  onAvailableToStartChat = ({ onAvailable, onNotAvailable }: ChatStartListeners) =>
    reaction(
      () => (this.#options.hasAvailableToStartChat() ? this.#options.getConference() : undefined),
      (conference) => (conference === undefined ? onNotAvailable?.() : onAvailable(conference)),
      { fireImmediately: true },
    );

  showErrorFailedToDisableChat = () => this.#options.notificator.showErrorFailedToDisableChat();
  showErrorFailedToEnableChat = () => this.#options.notificator.showErrorFailedToEnableChat();
  showErrorFailedToClearChat = () => this.#options.notificator.showErrorFailedToClearChat();

  hideAllNotifications = () => {
    const { notificator } = this.#options;
    notificator.hideErrorFailedToDisableChat();
    notificator.hideErrorFailedToEnableChat();
    notificator.hideErrorFailedToClearChat();
  };

  notifyAboutOneNewMessage = (message: Author) =>
    this.#tellElsewhere((onClickYes) =>
      this.#options.notificator.showNotificationAboutOneNewMessage({ message, onClickYes }),
    );

  notifyAboutManyNewMessages = ({ length: messageCount }: readonly Author[]) =>
    this.#tellElsewhere((onClickYes) =>
      this.#options.notificator.showNotificationAboutManyNewMessages({ messageCount, onClickYes }),
    );

  /** A notice may be clicked long after its call. */
  toChatIfPossible = () => {
    if (this.#options.chatService.isStarted) this.#options.toChat();
  };

  /** What is told also stands in the list of notifications, where nobody needs what was read in the chat. */
  #tellElsewhere(tell: (onClickYes: () => void) => void): void {
    void this.#options.hasFocus().then((hasFocus) => {
      if (!hasFocus) tell(this.toChatIfPossible);
    });
  }
}
