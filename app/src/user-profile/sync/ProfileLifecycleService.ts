import { compareStructural, reaction } from 'mobx';

import { ReactionDisposers } from '@pelora/framework';

import type { ProfileContext } from '../context';
import type { ProfileConnection } from '../contracts';
import { notifyAboutModeratorsList } from './notifyAboutModeratorsList';
import { ProfileSynchronization } from './ProfileSynchronization';

/** Runs the synchronisation and the moderator notices over whichever connection is attached. */
export class ProfileLifecycleService {
  private readonly subscriptions = new ReactionDisposers();
  private readonly notices = new ReactionDisposers();
  private attached?: { connection: ProfileConnection; synchronization: ProfileSynchronization };
  private isSynchronizing = false;
  private isDestroyed = false;

  constructor(private readonly context: ProfileContext) {}

  /** For each change of the connection, of the authorization or of its key. */
  follow(connection: ProfileConnection | undefined, hasAuth: boolean): void {
    if (connection !== this.attached?.connection) {
      this.detach();
      if (connection) this.attach(connection, hasAuth);
    } else if (hasAuth && this.isSynchronizing) {
      // Another account: the number, password and rights of the last one must not reach its server.
      this.context.instance.reset();
      this.attached?.synchronization.restart();
    } else if (hasAuth) {
      this.attached?.synchronization.start();
    } else if (this.isSynchronizing) {
      this.attached?.synchronization.stop();
    }
    this.isSynchronizing = hasAuth && connection !== undefined;
  }

  refresh(): void {
    this.attached?.synchronization.restart();
  }

  /** Calls `onChange` after each change of what `read` gives, at the latest until the store ends. */
  watch(read: () => unknown, onChange: () => void): () => void {
    if (this.isDestroyed) return () => {};
    return this.subscriptions.addDisposer(reaction(read, () => onChange(), { equals: compareStructural }));
  }

  destroy(): void {
    this.isDestroyed = true;
    this.subscriptions.unsubscribe();
    this.detach();
  }

  private attach(connection: ProfileConnection, hasAuth: boolean): void {
    const { coreApi } = this.context.dependencies;
    const events = onlyWhileSubscribed(connection);
    const synchronization = new ProfileSynchronization(this.context, events);
    this.attached = { connection, synchronization };
    if (hasAuth) synchronization.start();
    else synchronization.stop();

    let stopNotifier: (() => void) | undefined;
    this.notices.addDisposer(() => stopNotifier?.());
    this.notices.addDisposer(
      reaction(
        () => coreApi.moderationNotifications,
        (notifications) => {
          stopNotifier?.();
          stopNotifier = notifications && notifyAboutModeratorsList(coreApi, events, notifications);
        },
        { fireImmediately: true },
      ),
    );
  }

  private detach(): void {
    this.notices.unsubscribe();
    this.attached?.synchronization.stop();
    this.attached = undefined;
  }
}

/** An event that the connection had already begun to deliver reaches no handler that has left meanwhile. */
function onlyWhileSubscribed(connection: ProfileConnection): ProfileConnection {
  return {
    on(name: string, handler: (event: never) => void) {
      let isSubscribed = true;
      const off = connection.on(name as never, (event?: unknown) => {
        if (isSubscribed) handler(event as never);
      });
      return () => {
        isSubscribed = false;
        off();
      };
    },
  };
}
