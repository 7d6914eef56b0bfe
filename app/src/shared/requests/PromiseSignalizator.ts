import { OfferRequestEmitter } from '@pelora/framework';

export type WaitRequest<Data = void, Result = void> = {
  data: Data;
  resolve: (result: Result | PromiseLike<Result>) => void;
  reject: (error: unknown) => void;
};

/** Carries a request to whoever answers it, and the answer back. Without a subscriber a request waits for ever. */
export class PromiseSignalizator<Data = void, Result = void> {
  private readonly emitter = new OfferRequestEmitter<WaitRequest<Data, Result>>();

  /** The subscribers hear of it at once. One that throws rejects the promise. */
  waitRequest = (data: Data): Promise<Result> =>
    new Promise((resolve, reject) => this.emitter.offerRequest({ data, resolve, reject }));

  /** Returns the end of the subscription. */
  onWaitRequest = (handler: (request: WaitRequest<Data, Result>) => void): (() => void) =>
    this.emitter.onOfferRequest(handler);

  offWaitRequest = (handler: (request: WaitRequest<Data, Result>) => void): void =>
    this.emitter.offOfferRequest(handler);
}
