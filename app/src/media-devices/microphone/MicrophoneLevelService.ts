/*
 * Passes the notifications of one monitor on to a set of subscribers and decides when that monitor
 * runs. The service keeps the subscribers and the last notification state; the reaction watches
 * the subscribers, the mute and the chosen microphone, and starts or stops the service
 * accordingly. The first subscriber can thus open the microphone, and the loss of the last one
 * closes it.
 */
import { observable, runInAction } from 'mobx';

import { StoreReaction, StoreService, watchReaction } from '@pelora/framework';

import type { MicrophoneLevelSubscriber } from '../contracts';
import type { MediaContext } from '../store/context';
import { MicrophoneLevelMonitor } from './MicrophoneLevelMonitor';

/** Tells its subscribers when the user speaks into a muted microphone. */
export class MicrophoneLevelService extends StoreService<MediaContext> {
  /**
   * Observable, so that a change in the set reruns the reaction below. Not deep, so that it holds
   * the very objects passed in and finds them again on unsubscribe.
   */
  private readonly subscribers = observable.set<MicrophoneLevelSubscriber>([], { deep: false });
  private isNotificationShown = false;
  private readonly monitor = new MicrophoneLevelMonitor({
    showNotification: () => {
      this.isNotificationShown = true;
      for (const subscriber of this.subscribers) subscriber.showNotification();
    },
    hideNotification: () => {
      this.isNotificationShown = false;
      for (const subscriber of this.subscribers) subscriber.hideNotification();
    },
  });

  hasSubscribers(): boolean {
    return this.subscribers.size > 0;
  }

  subscribe(subscriber: MicrophoneLevelSubscriber): void {
    if (this.isServiceDestroyed || this.subscribers.has(subscriber)) return;
    runInAction(() => this.subscribers.add(subscriber));
    // A late subscriber catches up with a notification already on show.
    if (this.isNotificationShown) subscriber.showNotification();
  }

  unsubscribe(subscriber: MicrophoneLevelSubscriber): void {
    // An object that was never subscribed gets no call.
    if (runInAction(() => this.subscribers.delete(subscriber))) subscriber.hideNotification();
  }

  start(deviceId: string): void {
    if (!this.isServiceDestroyed) void this.monitor.start(deviceId);
  }

  stop(): void {
    this.monitor.stop();
  }

  protected override onDispose(): void {
    // Stops before clearing, so that the last hideNotification still reaches the subscribers.
    this.stop();
    runInAction(() => this.subscribers.clear());
  }
}

/** Measures only while somebody listens and an open, real microphone is muted. */
export class MicrophoneLevelReaction extends StoreReaction<MediaContext> {
  protected run(): () => void {
    const { userMedia, systemDevices } = this.instance;
    const service = this.services.microphoneLevelService;
    const isWanted = () => service.hasSubscribers() && userMedia.hasMutedRealMic() && userMedia.audioTrack.isAvailable;

    // Watching the id rather than a boolean also catches a change of device: from "a" to "b",
    // start("b") runs and itself ends the measurement of "a".
    this.addDisposer(
      watchReaction(
        () => (isWanted() ? systemDevices.userDevices.audioInputDevice.deviceId : undefined),
        (deviceId) => (deviceId ? service.start(deviceId) : service.stop()),
        { fireImmediately: true },
      ),
    );
    // Ending the watch alone would leave a running measurement with the microphone open.
    return () => service.stop();
  }
}
