import { runApplicationWorker } from '@pelora/sdk/web/application-worker';

/** The build writes it in. */
declare const WEB_BUILD: { buildId: string; digests: Record<string, string> };

runApplicationWorker(WEB_BUILD);
