/*
 * Passes requests through an emitter to handlers, with one subscription for each handler. The map
 * holds the function that ends each subscription, and that function also serves as its identity.
 * Requests offered while inactive or after disposal are dropped silently, whereas subscribing then
 * throws.
 */
import { OfferRequestEmitter } from '@pelora/framework';

/** Carries requests between parts of the page while the application is active. */
export class RequestSignal<Payload = void> {
  private readonly emitter = new OfferRequestEmitter<Payload>();
  private readonly subscriptions = new Map<(request: Payload) => void, () => void>();
  private isDisposed = false;

  constructor(private readonly isActive: () => boolean) {}

  /** A handler that listens already gets the end of its first subscription again. */
  onOfferRequest(handler: (request: Payload) => void): () => void {
    if (this.isDisposed || !this.isActive()) throw new Error('Application request signal is disposed');
    const known = this.subscriptions.get(handler);
    if (known) return known;
    const off = this.emitter.onOfferRequest((request) => {
      // Checked again at delivery, in case the handler was removed or the application paused after
      // the request was offered.
      if (this.subscriptions.get(handler) === unsubscribe && this.isActive()) handler(request);
    });
    const unsubscribe = () => {
      // An old end does nothing once its handler has subscribed anew.
      if (this.subscriptions.get(handler) !== unsubscribe) return;
      this.subscriptions.delete(handler);
      off();
    };
    this.subscriptions.set(handler, unsubscribe);
    return unsubscribe;
  }

  offOfferRequest(handler: (request: Payload) => void): void {
    this.subscriptions.get(handler)?.();
  }

  offerRequest(request: Payload): void {
    if (!this.isDisposed && this.isActive()) this.emitter.offerRequest(request);
  }

  dispose(): void {
    this.isDisposed = true;
    // Each call deletes its own entry, which a map allows during iteration.
    for (const unsubscribe of this.subscriptions.values()) unsubscribe();
  }
}
