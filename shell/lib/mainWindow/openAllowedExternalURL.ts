import { errorToJson } from '../../utils/errorToJson';
import type { ShellLog } from '../../utils/shellLog';

const DEFAULT_EXTERNAL_PROTOCOLS = ['https:', 'http:', 'mailto:'];

interface Parameters {
  openExternal: (url: string) => Promise<void>;
  /** Scheme of the client's own links. */
  protocol?: string;
  log: Pick<ShellLog, 'info' | 'warn'>;
}

/** The resulting function opens addresses in the user's own programs, and only such as can do no harm there. */
export function resolveOpenAllowedExternalURL({ openExternal, protocol, log }: Parameters): (url: unknown) => void {
  const ownProtocol = protocol && `${protocol.toLowerCase().replace(/:$/, '')}:`;
  return (url) => {
    const scheme = typeof url === 'string' && URL.canParse(url) ? new URL(url).protocol : undefined;
    if (scheme === undefined || !(DEFAULT_EXTERNAL_PROTOCOLS.includes(scheme) || scheme === ownProtocol)) {
      log.warn('blocked external url with unsupported protocol');
      return;
    }
    if (scheme === 'http:') log.warn('opening external URL over insecure HTTP during migration');
    openExternal(String(url)).catch((error: unknown) => log.info(`failed to open external url: ${errorToJson(error)}`));
  };
}
