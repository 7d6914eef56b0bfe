/*
 * Builds the activators that open a panel unasked once its conditions are met. Four of them share
 * one frame: a `prepare` step checks settings and rights and waits, within limits, for what the
 * panel needs; then the route is made available and opened. A stop disposes the current wait and
 * makes the run fail at its next check. The PIN pad has a body of its own, since it waits for
 * nothing and swaps other routes as well.
 */
import { createDebugLogger } from '@pelora/features';
import { createWhenWithTimeout } from '@pelora/framework';
import { observable, runInAction } from 'mobx';

import type { ChatService } from '../../chat';
import {
  DIALPAD_ROUTE,
  HOME_ROUTE,
  INTERPRETER_ROUTE,
  PARTICIPANTS_PEER_TO_PEER_ROUTE,
  type NavigationStore,
  type RouteDescription,
} from '../../navigation';
import type { ParticipantsStore } from '../../participants';
import type { UserProfileState } from '../../user-profile';
import { openUnasked } from './openUnasked';

/** Tries to open one panel, and rejects when it may not. Once it is stopped, a run that is under way opens nothing. */
export type Activator = { activate(): Promise<void>; stop(): void };

export type RouteContext = {
  navigationStore: NavigationStore;
  appSettingsState: { readonly isAutoOpenChat: boolean; readonly isAutoOpenParticipants: boolean };
  profile: UserProfileState;
};

export type ParticipantsReadiness = Pick<ParticipantsStore, 'isReadyToInteract' | 'isActive'>;

type Wait = (predicate: () => boolean, limit: number) => Promise<void>;

const LIMITS = {
  chatStarted: 11_000,
  participantsReady: 3000,
  participantsActive: 8000,
  channelsRequested: 100,
  channelsAvailable: 8000,
  peerToPeerCall: 100,
};

function demand(condition: boolean, problem: string): void {
  if (!condition) throw new Error(problem);
}

function defineActivator(
  name: string,
  navigationStore: NavigationStore,
  route: RouteDescription,
  prepare: (wait: Wait) => Promise<void>,
): Activator {
  const debug = createDebugLogger(name);
  // A count instead of a flag lets the activator run again after a stop: a run begun at 2 fails
  // once the count is 3, while one begun at 3 goes on.
  let stops = 0;
  let cancelWait = () => {};
  return {
    async activate() {
      const stopsAtStart = stops;
      const guard = () => demand(stops === stopsAtStart, 'Navigation stopped');
      try {
        await prepare((predicate, limit) => {
          // A stop between two waits has disposed the earlier one. Without this check the run
          // would begin the next wait and hold it up to its limit.
          guard();
          const wait = createWhenWithTimeout(predicate, limit);
          cancelWait = wait.dispose;
          return wait.when();
        });
        // Needed even when `prepare` has waited for nothing: the `await` still lets other code
        // run, and a stop may fall there.
        guard();
        navigationStore.getRouteById(route.id)?.makeAvailable();
        openUnasked(navigationStore, route);
      } catch (error) {
        debug('error', error instanceof Error ? error.message : 'canceled');
        // Passed on because the rejection is what sends `CallPanels` to its next activator.
        throw error;
      }
    },
    stop() {
      stops += 1;
      cancelWait();
    },
  };
}

export const defineActivateChatRoute = (context: RouteContext, route: RouteDescription, chatService: ChatService) =>
  defineActivator('defineActivateChatRoute', context.navigationStore, route, async (wait) => {
    demand(context.appSettingsState.isAutoOpenChat, 'auto open chat route is not available');
    if (chatService.isStarted) return;
    // The chat service offers a promise, while `wait` watches a predicate. The box joins the two,
    // so that the limit and `stop` apply here too.
    const isStarted = observable.box(false);
    void chatService.wait('started').then(() => runInAction(() => isStarted.set(true)));
    await wait(() => isStarted.get(), LIMITS.chatStarted);
  });

/** With `getModeratedRoom` it is the list of that room's moderators, and opens for nobody else. */
export const defineActivateParticipantsRoute = (
  context: RouteContext,
  route: RouteDescription,
  participantsStore: ParticipantsReadiness,
  getModeratedRoom?: () => string | undefined,
) =>
  defineActivator('defineActivateParticipantsRoute', context.navigationStore, route, async (wait) => {
    demand(context.appSettingsState.isAutoOpenParticipants, 'auto open participants route is not available');
    // The room is read once, at the start of the run. Another room needs a new run.
    if (getModeratedRoom) demand(context.profile.hasModerator(getModeratedRoom() ?? ''), 'user is not moderator');
    // The waits follow each other, so their limits add up: with 3000 and 8000, a run may take up
    // to 11000 before it rejects.
    await wait(() => participantsStore.isReadyToInteract, LIMITS.participantsReady);
    await wait(() => participantsStore.isActive, LIMITS.participantsActive);
  });

/**
 * A channel list that is available but empty doesn't count.
 */
export const hasAvailableInterpreterChannels = ({ data: { isInterpreter, channelsSettings } }: UserProfileState) =>
  isInterpreter && channelsSettings.isAvailable && channelsSettings.channels.length > 0;

export const resolveActivateInterpreterRoute = ({ navigationStore, profile }: RouteContext) =>
  defineActivator('resolveActivateInterpreterRoute', navigationStore, INTERPRETER_ROUTE, async (wait) => {
    demand(profile.data.isInterpreter, 'user is not interpreter');
    // The short limit lets the search for a panel move on when no channels have been requested,
    // instead of holding it for the 8000 of the next wait.
    await wait(
      () => profile.data.channelsSettings.isRequested || hasAvailableInterpreterChannels(profile),
      LIMITS.channelsRequested,
    );
    // The role is asked for again, as the profile may change during the wait.
    await wait(() => profile.data.channelsSettings.isAvailable && profile.data.isInterpreter, LIMITS.channelsAvailable);
  });

export const resolveActivateParticipantsPeerToPeerRoute = (
  { navigationStore, appSettingsState }: RouteContext,
  {
    hasAvailableRegularAuth,
    hasPeerToPeerCall,
  }: Record<'hasAvailableRegularAuth' | 'hasPeerToPeerCall', () => boolean>,
) =>
  defineActivator(
    'resolveActivateParticipantsPeerToPeerRoute',
    navigationStore,
    PARTICIPANTS_PEER_TO_PEER_ROUTE,
    async (wait) => {
      demand(appSettingsState.isAutoOpenParticipants, 'auto open participants route is not available');
      demand(hasAvailableRegularAuth(), 'user is not authenticated');
      await wait(hasPeerToPeerCall, LIMITS.peerToPeerCall);
    },
  );

/** The PIN pad stands in for the dial pad, and can't be closed. */
export function defineActivatePurgatoryRoute(navigationStore: NavigationStore, route: RouteDescription): Activator {
  const get = ({ id }: RouteDescription) => navigationStore.getRouteById(id);
  return {
    // Contains no `await`, so the whole swap is done before the call returns, and no stop can fall
    // in the middle.
    async activate() {
      get(route)?.makeAvailable();
      get(DIALPAD_ROUTE)?.makeNotAvailable();
      get(HOME_ROUTE)?.makeNotAvailable();
      navigationStore.activateRoute(route.id);
    },
    // Also runs when the pad was never opened, because `stopAll` stops the activators of each
    // stage. So it sets the ordinary state without relying on an earlier `activate`. In a reset it
    // comes before the fallback to the default route, which may be one of these two.
    stop() {
      get(route)?.makeNotAvailable();
      get(HOME_ROUTE)?.makeAvailable();
      get(DIALPAD_ROUTE)?.makeAvailable();
    },
  };
}
