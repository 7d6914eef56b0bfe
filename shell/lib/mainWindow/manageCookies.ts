import type { PageSession, ResponseSummary } from '@pelora/desktop';

import { errorToJson } from '../../utils/errorToJson';
import type { ShellLog } from '../../utils/shellLog';

const DISPLAY_NAME_PATH = '/messages/display_name';
const PHPSESSID = 'PHPSESSID';

interface Parameters {
  session: PageSession;
  log: Pick<ShellLog, 'info'>;
}

/**
 * The server's session cookie is meant for its own pages. The client's page has another origin, so it gets a copy that
 * travels with its requests too. Returns the end of it.
 */
export function manageCookies({ session, log }: Parameters): () => void {
  return session.onResponse(`https://*${DISPLAY_NAME_PATH}`, ({ method, url, setCookies }: ResponseSummary) => {
    if (method !== 'GET') return;
    for (const cookie of setCookies) {
      const value = stringCookieToValues(cookie).get(PHPSESSID);
      if (value === undefined) continue;
      session
        .setCookie({
          url: url.replace(DISPLAY_NAME_PATH, ''),
          name: PHPSESSID,
          value,
          sameSite: 'no_restriction',
          // Engines refuse a cookie for every site that isn't.
          secure: true,
        })
        .catch((error: unknown) => log.info(`Error set cookies: ${errorToJson(error)}`));
    }
  });
}

function stringCookieToValues(cookie: string): Map<string, string> {
  return new Map(
    cookie.split('; ').map((pair) => {
      const [name = '', ...value] = pair.split('=');
      return [name, value.join('=')];
    }),
  );
}
