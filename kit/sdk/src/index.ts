export type { Lifecycle, Reservation } from './contracts/lifecycle';
export type { CredentialStore, StorageFacade, StorageOwner, Validation } from './contracts/storage';

// What outlives the page: for whoever starts it, and for the stores that are saved
export { createCredentialStore, type CredentialStoreOptions } from './credentials/createCredentialStore';
export { migrateLegacyCacheVersion } from './migration/migrateLegacyCacheVersion';
export { AppMode, AutoPictureInPictureMode, ThemeMode, type StoredAppSettings } from './preferences/appSettings';
export type { Preferences } from './preferences/catalogue';
export type { StoredConnectionProfile, StoredConnectionSettings } from './preferences/connectionSettings';
export type { StoredCallHistoryItem } from './preferences/dailerData';
export { importOrmaSettings } from './preferences/directorySettings';
export { type LocaleContext, resolveLocale } from './preferences/locale';
export type { MediaDevicesPreferences } from './preferences/mediaDevices';
export type { PreferenceId } from './preferences/preferenceSchema';
export { CORPORATE_PROFILE_NAME, CORPORATE_PROFILE_UUID } from './preferences/shellSettings/connectionSettings';
export {
  importShellClientSettings,
  type ShellImportChange,
} from './preferences/shellSettings/importShellClientSettings';
export type { PreferencesStorage } from './storage/LegacyCompatibleStorageOwner';
export { ApplicationSdkStorageError, type StorageErrorCode } from './storage/storageError';

// The page: its start, and what a main module works with
export { startDesktopPage, type DesktopPage, type DesktopPageOptions } from './page/startDesktopPage';
export type { ConnectionStateQueries } from './page/ConnectionStateBox';
export type { BuildConfiguration } from './page/buildConfiguration';
export type { ApplicationFacade, ApplicationPage } from './page/createApplicationPage';
export type * from './application/facade/ports';
export type { ShutdownReport } from './application/configuration';
export type { ReactionGuard } from './application/bindings/reactionGuard';
export { createServerApiBinding, type ServerApiBinding } from './application/bindings/ServerApiBinding';
export type { StoreReference } from './application/bindings/StoreReference';
export type { RequestSignal } from './application/commands/RequestSignal';
export type { RootLease } from './application/root/ApplicationRoot';
export type { VisibilitySource } from './host/createVisibilitySource';
export type { KeyboardActionsOrchestrator, KeyHandler, KeyHandlerOptions } from './keyboard';
export type { Hotkey, VideoPosition } from './stores';
