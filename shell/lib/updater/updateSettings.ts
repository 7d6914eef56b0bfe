const NO_CHECK_UPDATES_ON_START = 'noCheckUpdatesOnStart';

/** The part of the shell's settings that the updater needs. */
export interface UpdateSettings {
  get(key: string): unknown;
  set(key: string, value: unknown): void;
}

export function hasCheckAtStart(settings: Pick<UpdateSettings, 'get'>): boolean {
  return settings.get(NO_CHECK_UPDATES_ON_START) !== true;
}

export function setCheckAtStart(settings: UpdateSettings, isWanted: boolean): void {
  settings.set(NO_CHECK_UPDATES_ON_START, !isWanted);
}
