// Messages between the page and its background workers: each has a type and a payload.

export type WorkerMessage<Type extends string = string, Payload = unknown> = { type: Type; payload: Payload };

/** A worker as the page sees it, or the page as the worker sees it. */
export type MessageTarget = {
  postMessage(message: unknown, transfer: Transferable[]): void;
  postMessage(message: unknown): void;
  addEventListener(eventName: string, listener: (event: Event) => void): void;
  removeEventListener(eventName: string, listener: (event: Event) => void): void;
};

export const resolvePayloadAction =
  <Type extends string>(type: Type) =>
  <Payload>(payload: Payload): WorkerMessage<Type, Payload> => ({ type, payload });

export const resolveActionSender =
  <Payload>(target: Pick<MessageTarget, 'postMessage'>, wrap: (payload: Payload) => unknown) =>
  (payload: Payload, transfer?: Transferable[]): void => {
    if (transfer) target.postMessage(wrap(payload), transfer);
    // oxlint-disable-next-line unicorn/require-post-message-target-origin -- the target is no window
    else target.postMessage(wrap(payload));
  };

/** The function that it gives takes a handler, and returns another to stop listening. */
export const resolveActionReceiver =
  (target: Pick<MessageTarget, 'addEventListener' | 'removeEventListener'>, eventName = 'message') =>
  (handler: (data: unknown) => void): (() => void) => {
    const listener = (event: Event) => handler((event as Partial<MessageEvent<unknown>>).data);
    target.addEventListener(eventName, listener);
    return () => target.removeEventListener(eventName, listener);
  };

export const resolveActionHandler =
  (type: string) =>
  <Payload>(handler: (payload: Payload) => void) =>
  (message: unknown): void => {
    const { type: messageType, payload } = (message ?? {}) as Partial<WorkerMessage<string, Payload>>;
    if (messageType === type) handler(payload as Payload);
  };

/** Both directions of one type of message. */
export function resolveAction<Payload>(target: MessageTarget, type: string) {
  const receive = resolveActionReceiver(target);
  return {
    sendAction: resolveActionSender<Payload>(target, resolvePayloadAction(type)),
    onReceiveAction: (handler: (payload: Payload) => void) => receive(resolveActionHandler(type)(handler)),
  };
}
