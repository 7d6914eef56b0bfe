import { runApplicationWorker } from '@pelora/sdk/web/application-worker';

/** The build writes it in. */
declare const WEB_BUILD: { buildId: string; files: string[] };

runApplicationWorker(WEB_BUILD);
