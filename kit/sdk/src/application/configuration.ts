import { isValidString } from '@pelora/utils';

import type { StorageOwner } from '../contracts/storage';
import { APPLICATION_VARIANTS, type ApplicationVariant } from '../contracts/variants';
import type { PreferenceId } from '../preferences/preferenceSchema';
import type { PreferencesStorage } from '../storage/LegacyCompatibleStorageOwner';

export interface ApplicationSdkConfig {
  applicationId: string;
  variant: ApplicationVariant;
  /** Without it the application keeps no settings. */
  storage?: { namespace: string };
}

export interface ShutdownReport {
  readonly reason: string;
  readonly errors: readonly unknown[];
  readonly status: 'completed' | 'failed';
  /** Whether settings may be lost. Only an application with storage tells. */
  readonly unsavedData?: boolean;
}

export interface PreferencesOwner extends StorageOwner<PreferenceId> {
  facade: PreferencesStorage;
}

/** What the application needs of the page that it runs in. */
export interface ApplicationSdkHost {
  createStorageOwner?(options: {
    namespace: string;
    variant: ApplicationVariant;
    /** False while the application is suspended. */
    canWrite: () => boolean;
  }): PreferencesOwner | undefined;
  /** Only `true` admits a suspension. */
  canSuspend?(): boolean;
  /** Everything that has to be there before the settings are read. */
  initialize?(): unknown;
  /** Calls `shutdown` when the page goes away. May return the end of the subscription. */
  subscribeShutdown(shutdown: (reason?: string) => Promise<ShutdownReport>): void | (() => void);
}

export function assertValidConfiguration(configuration: unknown): asserts configuration is ApplicationSdkConfig {
  const { applicationId, variant, storage } = (configuration ?? {}) as Partial<ApplicationSdkConfig>;
  const hasValidStorage = storage === undefined || isValidString((storage as typeof storage | null)?.namespace);
  const isKnownVariant = APPLICATION_VARIANTS.some((known) => known === variant);
  if (!isValidString(applicationId) || !isKnownVariant || !hasValidStorage) {
    throw new Error('Invalid application SDK configuration');
  }
}
