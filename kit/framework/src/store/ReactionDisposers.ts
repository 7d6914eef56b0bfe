/** A set of ends. Whoever subscribes to something hands the end of it over in the same line. */
export class ReactionDisposers {
  private readonly disposers = new Set<() => void>();

  /** Returns a function that runs this one end now; like the set itself, it does so once. */
  addDisposer(disposer: () => void): () => void {
    this.disposers.add(disposer);
    return () => {
      if (this.disposers.delete(disposer)) disposer();
    };
  }

  /** Runs the ends in the order in which they were added. One that is added meanwhile waits for the next pass. */
  disposeReaction(): void {
    const disposers = [...this.disposers];
    this.disposers.clear();
    for (const disposer of disposers) disposer();
  }

  unsubscribe(): void {
    this.disposeReaction();
  }
}
