/** Keeps at most one pending timeout: a new request replaces the one before it. */
export class TimeoutRequester {
  private requestIDInner: ReturnType<typeof setTimeout> | undefined;

  get requestID(): ReturnType<typeof setTimeout> | undefined {
    return this.requestIDInner;
  }

  set requestID(requestID: ReturnType<typeof setTimeout> | undefined) {
    this.requestIDInner = requestID;
  }

  /** Stays true after the timeout has fired, until `cancelRequest`. */
  get requested(): boolean {
    return this.requestIDInner !== undefined;
  }

  request(run: () => void, ms: number): void {
    this.cancelRequest();
    this.requestIDInner = setTimeout(run, ms);
  }

  cancelRequest(): void {
    if (this.requestIDInner === undefined) return;
    clearTimeout(this.requestIDInner);
    this.requestIDInner = undefined;
  }
}
