/*
 * Matches a wanted language with the supported ones and, when the shell sends one, sets it through
 * the intl module's action. `followShell` and `stopFollowing` can alternate any number of times,
 * as pauses require; a symbol marks the current subscription, and calls from earlier ones are
 * ignored.
 */
import { resolveLocale, type LocaleContext } from '../../preferences/locale';
import type { PreferencesStorage } from '../../storage/LegacyCompatibleStorageOwner';
import { executeNow } from './collectErrors';
import type { ApplicationConfig } from './configuration';
import type { FacadeLife } from './FacadeLife';
import type { IntlModule } from './kernelModules';

/** Changes the page's language: when the user asks for another one, and when the shell does. */
export class LocaleControl {
  private unsubscribe?: () => void;
  private subscription?: symbol;

  constructor(
    private readonly life: FacadeLife,
    private readonly intl: IntlModule,
    private readonly context: LocaleContext,
    private readonly storage: PreferencesStorage | undefined,
    private readonly shell: NonNullable<ApplicationConfig['intl']> = {},
  ) {}

  /** The supported locale that serves `wanted`; without one, the stored locale stays. */
  resolve(wanted: string, failure: string): string {
    const stored = this.storage?.read('locale') ?? this.intl.state.getLocale();
    const result = resolveLocale({ ...this.context, localeDesired: wanted }, stored);
    if (result.status === 'invalid') throw new Error(failure, { cause: result.issues });
    return result.value ?? stored;
  }

  tellShell(): void {
    this.shell.initLocale?.(this.intl.state.getLocale());
  }

  followShell(): void {
    const { onChangeLocale } = this.shell;
    if (!onChangeLocale) return;
    const subscription = Symbol('locale');
    // Set before subscribing, since a shell that calls back at once would otherwise be taken for
    // an old subscription.
    this.subscription = subscription;
    const subscribe = this.life.guardSubscription(onChangeLocale, { isDeferring: true });
    this.unsubscribe = subscribe((locale) => {
      if (this.subscription === subscription) this.takeOver(locale);
    });
    // Subscribing runs foreign code that may end the application. A `stopFollowing` called then
    // came before `unsubscribe` was stored, so the new subscription is ended here.
    if (this.life.isAlive()) return;
    this.stopFollowing();
    throw new Error('Application state connection canceled');
  }

  stopFollowing(): void {
    const { unsubscribe } = this;
    // Both fields are cleared before the call, so a locale sent during it is ignored and a second
    // stop does nothing, even if the disposer throws.
    this.subscription = undefined;
    this.unsubscribe = undefined;
    unsubscribe?.();
  }

  private takeOver(wanted: string): void {
    const locale = this.resolve(wanted, 'Invalid native locale');
    executeNow((callbacks) => this.intl.executableActions.setLocale.execute(locale, callbacks));
  }
}
