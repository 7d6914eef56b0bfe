import { deferred } from '@pelora/utils';

import type { CertificateError } from '../platform/application';
import { EXPIRED, isOutOfDate } from './certificates';
import { type ProtocolSession, repeatUntilActive } from './devToolsPipe';

/** In ms, for a server that takes a connection and then says nothing. */
const PATIENCE = 30_000;

/**
 * Opens `url` in `page`, and passes the browser's warning about its certificate if `accepts` says so. From then on the
 * browser itself lets that one certificate through for that host.
 *
 * This leans on the insides of the warning page. Where they have changed it fails, and nothing is let through.
 */
export async function passWarningPage(
  page: ProtocolSession,
  url: string,
  accepts: (error: CertificateError) => boolean,
): Promise<void> {
  const tooLate = deferred<never>();
  const timer = setTimeout(() => tooLate.reject(new Error(`${url} took too long to show its certificate`)), PATIENCE);
  try {
    await Promise.race([pass(page, url, accepts), tooLate.promise]);
  } finally {
    clearTimeout(timer);
  }
}

async function pass(page: ProtocolSession, url: string, accepts: (error: CertificateError) => boolean): Promise<void> {
  const warningShown = deferred();
  page.on('Page.frameNavigated', ({ frame }) => {
    if (frame.unreachableUrl !== undefined) warningShown.resolve();
  });
  // Nothing that the server answers is shown, run or followed.
  page.on('Fetch.requestPaused', ({ requestId, responseStatusCode }) => {
    const order =
      responseStatusCode === undefined
        ? page.send('Fetch.continueRequest', { requestId })
        : page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    order.catch(() => {}); // the page has been closed
  });
  await repeatUntilActive(() =>
    Promise.all([
      page.send('Page.enable'),
      page.send('Fetch.enable', { patterns: [{ resourceType: 'Document', requestStage: 'Response' }] }),
    ]),
  );
  const { errorText } = await repeatUntilActive(() => page.send('Page.navigate', { url }));
  // The server is trusted as it is, or away.
  if (!errorText?.startsWith('net::ERR_CERT_')) return;

  await warningShown.promise;
  const chain = await evaluate(
    page,
    `new Promise((resolve) => {
      if (document.readyState === 'complete') resolve();
      else addEventListener('load', resolve);
    }).then(() => loadTimeDataRaw.pem)`,
  );
  // Reads the first of the chain: the only one whose key the server has proved to hold.
  const { fingerprint256, validFrom, validTo } = new (process.getBuiltinModule('node:crypto').X509Certificate)(chain);
  const error = isOutOfDate(validFrom, validTo) ? EXPIRED : errorText;
  if (!accepts({ url, error, certificate: { fingerprint256 } })) return;

  // The browser notes the exception, and then loads the address again.
  const noted = deferred();
  page.on('Page.frameStartedNavigating', () => noted.resolve());
  await evaluate(
    page,
    `if (loadTimeDataRaw.pem === ${JSON.stringify(chain)}) certificateErrorPageController.proceed()`,
  );
  await noted.promise;
}

async function evaluate(page: ProtocolSession, expression: string): Promise<string> {
  const { result, exceptionDetails } = await page.send('Runtime.evaluate', { expression, awaitPromise: true });
  if (exceptionDetails)
    throw new Error(`This Chromium's warning page can't be passed: ${exceptionDetails.exception?.description}`);
  return String(result.value);
}
