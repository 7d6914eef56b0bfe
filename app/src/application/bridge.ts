import { inertShellApi, type ShellApi } from '@pelora/shell-bridge';

// Outside the shell, in an ordinary browser, an object that does nothing takes the bridge's place. This stands in a module
// of its own, so that it comes before all others.
export const shellApi: ShellApi = (globalThis.shellApi ||= inertShellApi);
