import { observable, runInAction } from 'mobx';

/** What the user typed and the server didn't take. */
export class UnsentMessages {
  readonly #texts = observable.array<string>();
  #generation = 0;

  get isEmpty(): boolean {
    return this.#texts.length === 0;
  }

  async keepUnlessTaken(text: string, sending: Promise<boolean>): Promise<void> {
    const generation = this.#generation;
    const isTaken = await sending;
    if (!isTaken && generation === this.#generation) runInAction(() => this.#texts.push(text));
  }

  takeOldest(): string | undefined {
    return runInAction(() => this.#texts.shift());
  }

  /** Also those that are still on their way. */
  forget(): void {
    this.#generation += 1;
    runInAction(() => this.#texts.clear());
  }
}
