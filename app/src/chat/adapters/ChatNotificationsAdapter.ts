/*
 * Narrows the application's notificator to what one chat shows: error messages that can be shown
 * and hidden, the question before clearing, and notices about new messages. The question alone
 * hands its promise back, because its caller has to wait for the answer. The rest drop theirs with
 * `void`, so callers get nothing to wait for.
 */
import type { Notificator } from '../../shared';

type OnClickYes = { onClickYes: () => void };

/** The messages and the question that the chat can show. */
export class ChatNotificationsAdapter {
  readonly #notificator: Notificator;

  constructor({ notificator }: { notificator: Notificator }) {
    this.#notificator = notificator;
  }

  showErrorFailedToDisableChat = () => void this.#notificator.chat.errors.failedToDisableChat.show();
  hideErrorFailedToDisableChat = () => void this.#notificator.chat.errors.failedToDisableChat.hide();
  showErrorFailedToEnableChat = () => void this.#notificator.chat.errors.failedToEnableChat.show();
  hideErrorFailedToEnableChat = () => void this.#notificator.chat.errors.failedToEnableChat.hide();
  showErrorFailedToClearChat = () => void this.#notificator.chat.errors.failedToClearChat.show();
  hideErrorFailedToClearChat = () => void this.#notificator.chat.errors.failedToClearChat.hide();

  /** Rejects when the user says no. */
  showConfirmClearChat = (): Promise<unknown> => this.#notificator.confirms.confirmClearChat.show();
  hideConfirmClearChat = () => void this.#notificator.confirms.confirmClearChat.hide();

  /**
   * The notice calls the author `userName`, so `title` is renamed here; the click handler goes
   * through as it came.
   */
  showNotificationAboutOneNewMessage = ({ message, onClickYes }: OnClickYes & { message: { title: string } }) =>
    void this.#notificator.chat.notifications.newMessageFromUser.show({ userName: message.title, onClickYes });

  showNotificationAboutManyNewMessages = (values: OnClickYes & { messageCount: number }) =>
    void this.#notificator.chat.notifications.newMessages.show(values);
}
