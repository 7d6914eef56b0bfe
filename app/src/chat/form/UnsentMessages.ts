import { observable, runInAction } from 'mobx';

/** What the user wrote and the server didn't take. `Content` is whatever puts it back into its form. */
export class UnsentMessages<Content> {
  readonly #contents = observable.array<Content>([], { deep: false });
  #generation = 0;

  get isEmpty(): boolean {
    return this.#contents.length === 0;
  }

  async keepUnlessTaken(content: Content, sending: Promise<boolean>): Promise<void> {
    const generation = this.#generation;
    const isTaken = await sending;
    if (!isTaken && generation === this.#generation) runInAction(() => this.#contents.push(content));
  }

  takeOldest(): Content | undefined {
    return runInAction(() => this.#contents.shift());
  }

  /** Also those that are still on their way. */
  forget(): void {
    this.#generation += 1;
    runInAction(() => this.#contents.clear());
  }
}
