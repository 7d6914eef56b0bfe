/**
 * Carries a request to whoever listens at the moment; nothing is kept for later listeners. A listener's failure reaches
 * the one who offered, and the listeners after it don't hear the request.
 */
export class OfferRequestEmitter<Payload = void> {
  private readonly handlers = new Set<(payload: Payload) => void>();

  offerRequest(payload: Payload): void {
    const current = [...this.handlers];
    for (const handler of current) {
      // An earlier listener may have ended this subscription.
      if (this.handlers.has(handler)) handler(payload);
    }
  }

  /** Returns the end of the subscription. */
  onOfferRequest(handler: (payload: Payload) => void): () => void {
    this.handlers.add(handler);
    return () => this.offOfferRequest(handler);
  }

  offOfferRequest(handler: (payload: Payload) => void): void {
    this.handlers.delete(handler);
  }
}
