/*
 * Ties the polling of conference settings to whether a stream is watched, and asks for one more
 * reading when the moderation subscription reports a change. Both watchers live in one list of
 * disposers, which `start` fills and `stop` empties.
 */
import { createDebugLogger } from '@pelora/features';
import { reaction } from 'mobx';

import { type ConferenceSettingsPoller, createLoggedStarter } from '../../live-conference';
import type { UserProfile } from '../../user-profile';
import type { StreamsStore } from '../contracts';

type Inputs = {
  streamsStore: Pick<StreamsStore, 'activeStream' | 'isActiveStream'>;
  requesterConferenceSettings: ConferenceSettingsPoller;
  profileStore: Pick<UserProfile, 'executableActions'>;
};

const debug = createDebugLogger('defineRequestConferenceSettingsWhenStreamIsActive');

/** Keeps the settings of the watched stream's conference fresh. A change of the user's rights reads them at once. */
export function defineRequestConferenceSettingsWhenStreamIsActive({
  streamsStore,
  requesterConferenceSettings: requester,
  profileStore,
}: Inputs) {
  const ends: (() => void)[] = [];

  const stop = () => {
    // `splice(0)` empties the list as it hands over the items, so a second `stop` calls no end
    // twice.
    for (const end of ends.splice(0)) end();
    requester.unsubscribe();
  };
  const start = () => {
    stop();
    ends.push(
      reaction(
        () => streamsStore.isActiveStream,
        (isActive) => (isActive ? requester.subscribe() : requester.unsubscribe()),
        { fireImmediately: true },
      ),
      profileStore.executableActions.subscribeRoomModeration.subscribe({
        // A function, so that the subscription can ask for the room of the moment; it's undefined
        // while nothing is watched.
        getCurrentRoom: () => streamsStore.activeStream?.number,
        onChange: () => requester.update(),
      }),
    );
  };
  return createLoggedStarter({ start, stop }, debug);
}
