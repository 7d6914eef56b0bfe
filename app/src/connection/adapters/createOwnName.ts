import { TimeoutRequester } from '@pelora/timeout-requester';
import { observable, reaction, runInAction } from 'mobx';

import { cleanDisplayName, type ConnectionSettings } from '../../connection-profiles';
import type { UserProfileState } from '../../user-profile';

export type OwnName = {
  /** Under which others see the user. */
  getOwnName: () => string;
  /** It can still change by itself, and would need another registration then. */
  isOwnNameAwaited: () => boolean;
};

type Sources = {
  settings: Pick<ConnectionSettings, 'displayName' | 'enteredName' | 'isRegisteredUser'>;
  profile: Pick<UserProfileState, 'data'>;
  addressBook: {
    readonly isAvailable: boolean;
    readonly isFailed: boolean;
    getContactByNumber(number: string): { name: string } | undefined;
  };
  /** Stands in the settings of whoever has entered no name. */
  placeholder: string | undefined;
  /** For as long as the page works. */
  effect: (start: () => () => void) => void;
};

/** In ms. Nobody can call the user meanwhile. */
const BOOK_LIMIT = 3000;

/** Who signs in without a name of their own is called as in the address book, and without an entry there by the login. */
export function createOwnName({ settings, profile, addressBook, placeholder, effect }: Sources): OwnName {
  /** The book comes anew with each token, and the name must not come and go with it. */
  let known: { number: string; name: string | undefined; isFromBook: boolean } | undefined;

  const findAccountName = () => {
    const number = profile.data.authUserNumber;
    const { isAvailable: isFromBook, isFailed } = addressBook;
    // A book that couldn't be had is loaded again, and may come then.
    const isNews = known?.number === number ? isFromBook && !known?.isFromBook : isFromBook || isFailed;
    if (number && isNews) {
      const name = cleanDisplayName(addressBook.getContactByNumber(number)?.name ?? '') || undefined;
      known = { number, name, isFromBook };
    }
    return known?.number === number ? known : undefined;
  };
  const hasNone = () => settings.isRegisteredUser && settings.displayName === placeholder;
  const isAwaited = () => hasNone() && findAccountName() === undefined;

  const waiting = observable({ isOver: false });
  effect(() => {
    const timeout = new TimeoutRequester();
    const stopWatching = reaction(
      () => isAwaited() && profile.data.authUserNumber,
      (number) => {
        timeout.cancelRequest();
        waiting.isOver = false;
        if (number) timeout.request(() => runInAction(() => (waiting.isOver = true)), BOOK_LIMIT);
      },
      { fireImmediately: true },
    );
    return () => {
      stopWatching();
      timeout.cancelRequest();
    };
  });
  return {
    getOwnName: () => (hasNone() && (findAccountName()?.name ?? settings.enteredName)) || settings.displayName,
    isOwnNameAwaited: () => isAwaited() && !waiting.isOver,
  };
}
