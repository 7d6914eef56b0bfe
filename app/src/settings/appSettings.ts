import type { ApplicationFacade } from '@pelora/sdk';

/** A switch shows the stored value, so it moves only once its command has run. */
export type AppSettingsProps = {
  appSettingsState: NonNullable<ApplicationFacade['state']['appSettings']>;
  appSettingsCommands: ApplicationFacade['commands']['appSettings'];
};
