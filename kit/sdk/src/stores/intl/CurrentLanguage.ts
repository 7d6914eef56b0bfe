import { observable, runInAction } from 'mobx';

import { createLanguageFinder, type IntlOptions } from './createLanguageFinder';

type Listener = { notify(): void };

/**
 * The locale of the page with its texts. They change in one step, so that nobody sees a locale with the texts of another
 * one. After the end they stay readable: screens may still be drawn once.
 */
export class CurrentLanguage {
  private readonly findLanguage;
  private readonly language;
  private readonly listeners = new Set<Listener>();
  isAlive = true;

  constructor(options: IntlOptions) {
    this.findLanguage = createLanguageFinder(options);
    this.language = observable.box(this.findLanguage(options.initialLocale), { deep: false });
  }

  get() {
    return this.language.get();
  }

  /** Takes the supported locale that serves `locale`, or else the default one, and tells everybody. */
  set(locale: string | undefined): void {
    this.assertAlive();
    if (locale !== undefined && typeof locale !== 'string') throw new Error('Intl locale must be a string');
    const language = this.findLanguage(locale);
    runInAction(() => this.language.set(language));

    const errors: unknown[] = [];
    const present = [...this.listeners];
    for (const listener of present) {
      // A listener may have chosen another locale, of which all have heard by now.
      if (this.get() !== language) break;
      if (!this.listeners.has(listener)) continue;
      try {
        listener.notify();
      } catch (error) {
        errors.push(error);
      }
    }
    if (errors.length > 0) throw new AggregateError(errors, 'Intl subscriptions failed');
  }

  subscribe = (notify: () => void): (() => void) => {
    this.assertAlive();
    const listener = { notify };
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };

  destroy(): void {
    this.isAlive = false;
    this.listeners.clear();
  }

  private assertAlive(): void {
    if (!this.isAlive) throw new Error('Intl Store is destroyed');
  }
}
