type Notice = { send: () => Promise<void>; settle: () => void };

/**
 * Tells the server that a presentation is over. Until it knows, everybody keeps the last picture, so a message that may
 * have been lost is kept, and can be sent again.
 */
export class StopNotice {
  private untold: Notice | undefined;

  /** Rejects as the message does, unless a later one gets through before. */
  tell(send: () => Promise<void>): Promise<void> {
    this.forget();
    return new Promise((settle, reject) => {
      this.untold = { send, settle };
      this.repeat().catch(reject);
    });
  }

  /** Does nothing if the server knows. */
  async repeat(): Promise<void> {
    const { untold } = this;
    if (!untold) return;
    await untold.send();
    if (this.untold === untold) this.forget();
  }

  /** There is nothing to tell any more. */
  forget(): void {
    this.untold?.settle();
    this.untold = undefined;
  }
}
