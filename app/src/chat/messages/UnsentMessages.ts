import { observable, runInAction } from 'mobx';

export type UnsentMessage = { readonly text: string };

/** What the user typed and the server didn't take. It outlives the form, which goes with each restart of the chat. */
export class UnsentMessages {
  readonly #messages = observable.array<UnsentMessage>([], { deep: false });
  #generation = 0;

  get oldest(): UnsentMessage | undefined {
    return this.#messages.at(0);
  }

  async keepUnlessTaken(text: string, sending: Promise<boolean>): Promise<void> {
    const generation = this.#generation;
    const isTaken = await sending;
    if (!isTaken && generation === this.#generation) runInAction(() => this.#messages.push({ text }));
  }

  remove(message: UnsentMessage): void {
    runInAction(() => this.#messages.remove(message));
  }

  /** Also those that are still on their way. */
  forget = (): void => {
    this.#generation += 1;
    runInAction(() => this.#messages.clear());
  };
}
