/*
 * Connects the remembered choices with the store: they are applied once at the start, and later
 * changes are written back. Errors of the storage end in the log, by name.
 */
import { StoreReaction, StoreService, watchReaction } from '@pelora/framework';
import type { MediaDevicesPreferences } from '@pelora/sdk';

import type { MediaContext } from '../store/context';
import { createMediaLogger, errorNameOf } from '../store/logger';
import { applyPreferences, readPreferences } from './preferencesRecord';

const log = createMediaLogger('SystemDevicesPreferencesService');

/** A storage that fails costs the user their choices, and never a call. */
export class SystemDevicesPreferencesService extends StoreService<MediaContext> {
  restore(): void {
    try {
      const record = this.dependencies.coreApi.systemDevicesPreferences.read();
      // Without a record the store keeps its defaults.
      if (record) applyPreferences(this.instance, record);
    } catch (error) {
      log('read failed', { errorName: errorNameOf(error) });
    }
  }

  persist(record: MediaDevicesPreferences): void {
    try {
      this.dependencies.coreApi.systemDevicesPreferences.write(record);
    } catch (error) {
      log('write failed', { errorName: errorNameOf(error) });
    }
  }
}

export class PreferencesReaction extends StoreReaction<MediaContext> {
  protected run(): () => void {
    const service = this.services.systemDevicesPreferencesService;
    // Restoring comes before watching, so the restored values are the starting point and are not
    // written back as a change.
    service.restore();
    // The record is built anew at each reading, so it is compared by content; by identity it would
    // differ every time.
    return watchReaction(
      () => readPreferences(this.instance),
      (record) => service.persist(record),
      { compare: 'structural' },
    );
  }
}
