/*
 * Gives the button one object for its notices, the keyboard and the callbacks of the bar. It holds
 * no state: each method looks up its target in the options when it is called. The methods are
 * arrow functions, so they can be handed on without their object.
 */
import { createDebugLogger } from '@pelora/features';
import type { Notificator } from '@pelora/notifications';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';

export type RequestWordCoreApiOptions = {
  notificator: Pick<Notificator, 'wordRequest'>;
  actionsOrchestrator: Pick<KeyboardActionsOrchestrator, 'setKeyAltRUpNextAction'>;
  /** Muted, and not the silence that stands in for a missing microphone. */
  hasMutedRealMic: () => boolean;
  /**
   * The three callbacks are optional, and a missing one makes its method do nothing.
   */
  onStartRequestWord?: () => void;
  onStopRequestWord?: () => void;
  onAcceptRequestedWord?: (room: string) => Promise<void>;
};

const logError = createDebugLogger('RequestWord: CoreApi').resolveDebugByMessage('error');

/** Notices, keyboard and the bar's callbacks. */
export class RequestWordCoreApi {
  constructor(private readonly options: RequestWordCoreApiOptions) {}

  get actionsOrchestrator() {
    return this.options.actionsOrchestrator;
  }

  /**
   * `void` drops whatever `show` returns, so a caller has nothing to wait for.
   */
  showRequestWordAccepted = () => void this.#group.notifications.requestWordAccepted.show();
  showRequestWordAcceptedMutedMic = () => void this.#group.notifications.requestWordAcceptedUnmuteMic.show();
  showRequestWordRejected = () => void this.#group.notifications.requestWordRejected.show();

  showRequestWordError = () => void this.#group.errors.wordRequestError.show();
  hideRequestWordError = () => void this.#group.errors.wordRequestError.hide();
  showRequestWordErrorUnauthorized = () => void this.#group.errors.wordRequestErrorUnauthorized.show();

  showCancelWordRequestError = () => void this.#group.errors.cancelWordRequestError.show();
  hideCancelRequestWordError = () => void this.#group.errors.cancelWordRequestError.hide();
  showCancelRequestWordErrorUnauthorized = () => void this.#group.errors.cancelWordRequestErrorUnauthorized.show();

  hideAllNotifications = () => void this.#group.hideAll();

  hasMutedRealMic = () => this.options.hasMutedRealMic();
  onStartRequestWord = () => this.options.onStartRequestWord?.();
  onStopRequestWord = () => this.options.onStopRequestWord?.();
  /**
   * Without a callback the whole chain stops at `?.`, the `catch` included. A rejection is only
   * logged: the caller never hears of it.
   */
  onAcceptedRequestWord = (room: string) => void this.options.onAcceptRequestedWord?.(room).catch(logError);

  get #group() {
    return this.options.notificator.wordRequest;
  }
}
