/*
 * Hides the channel settings and hands back a function that shows them again. For an interpreter
 * this means going to the home route and later returning; for others a visibility flag is switched
 * off, and on again after a delay. Settings that were not on screen are left alone, and so is
 * everything once the object is destroyed.
 */
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { ProfileContext } from './context';

const SHOW_AGAIN_DELAY_MS = 100;

/** Takes the channel settings off the screen for a moment: an interpreter's side panel, or anybody else's pop-up. */
export class ChannelSettingsHiding {
  private readonly pendingShows = new Map<unknown, TimeoutRequester>();
  private isDestroyed = false;

  constructor(private readonly context: ProfileContext) {}

  /** Returns what brings them back, if they were shown. `key` names the caller. */
  hide(key: unknown): () => void {
    const restore = this.context.instance.data.isInterpreter ? this.leaveRoute() : this.hidePanel(key);
    return () => {
      if (!this.isDestroyed) restore?.();
    };
  }

  destroy(): void {
    this.isDestroyed = true;
    for (const pendingShow of this.pendingShows.values()) pendingShow.cancelRequest();
  }

  private leaveRoute() {
    const { navigation } = this.context.dependencies.coreApi;
    if (!navigation) return undefined;
    const { HOME_ROUTE, CHANNEL_SETTINGS_ROUTE } = navigation.routes;
    // Without this check, the function handed back would open settings that the user had not
    // opened.
    if (!navigation.getRouteById(CHANNEL_SETTINGS_ROUTE.id)?.active) return undefined;
    navigation.activateRoute(HOME_ROUTE.id);
    return () => navigation.activateRoute(CHANNEL_SETTINGS_ROUTE.id);
  }

  private hidePanel(key: unknown) {
    const { channelsSettings } = this.context.instance.data;
    // One requester is kept for each key, so a later hide by the same caller can cancel the show
    // that its earlier one still has waiting, without touching those of other callers.
    const pendingShow = this.pendingShows.get(key) ?? new TimeoutRequester();
    this.pendingShows.set(key, pendingShow);
    pendingShow.cancelRequest();
    if (!channelsSettings.isVisibleChannelsSettings) return undefined;
    channelsSettings.setIsVisibleChannelsSettings(false);
    return () => pendingShow.request(() => channelsSettings.setIsVisibleChannelsSettings(true), SHOW_AGAIN_DELAY_MS);
  }
}
