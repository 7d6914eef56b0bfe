import type { ApplicationSdkHost } from '../application/configuration';
import type { ApplicationSdk } from '../application/createApplicationSdk';
import type { ApplicationPlatformHooks } from '../application/facade/configuration';
import type { ApplicationHost } from '../host/ApplicationHost';
import type { ApplicationPageConfig } from './createApplicationPage';

export interface PwaConfiguration {
  worker: { scriptURL: string; type?: 'classic' | 'module' };
  /** In ms. */
  intervalCheckUpdates: number;
  /** The worker has to be of the same build. */
  buildId: string;
  applicationBaseURL: string;
  trustedApplications?: readonly { scopeURL: string; scriptURL: string }[];
  notificationOnlyScriptURLs?: readonly string[];
}

export interface NotificationWorkerConfiguration {
  scriptURL: string;
  scopeBaseURL?: string;
}

export interface NotificationHandle {
  readonly tag: string;
}

export interface SystemNotificationService {
  /** Gives nothing for a notification that is gone already. One with the tag of another takes its place. */
  create(title: string, options?: { tag?: string }): Promise<NotificationHandle | undefined>;
  readonly count: number;
  getCountByTag(tag: string): number;
  onClick(handle: NotificationHandle, callback: (handle: NotificationHandle) => void): void;
  close(handle: NotificationHandle): void;
  closeByTag(tag: string): void;
  clear(): void;
}

export interface SystemNotifier {
  initNotify(): Promise<SystemNotificationService>;
}

export interface AttachedPieces {
  hooks: ApplicationPlatformHooks;
  /** The one that works through the notification worker, where the page has that. */
  notifier?: SystemNotifier;
  /** Called at the start, once the application is a member of `host`. A failure refuses the start. */
  reserve(host: ApplicationHost): void;
  initialize(): Promise<void>;
  /** Has to call `leaveHost` on its way. */
  cleanUp(leaveHost: () => void): Promise<void>;
}

/** What the variants other than the desktop add to a page. They are handed in, so that the desktop loads none of it. */
export interface PagePieces {
  createStorageOwner: NonNullable<ApplicationSdkHost['createStorageOwner']>;
  attach(sdk: ApplicationSdk, config: ApplicationPageConfig): AttachedPieces;
}
