/*
 * Checks which workers on an origin a registration snapshot takes in, ignores or refuses. Fake
 * workers answer through the real `answerRequest`, so the questions travel over message channels
 * as in a browser, and a stubbed `navigator` supplies the registrations.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { createPwaPolicy } from '../pwa/policy';
import { answerRequest, LEGACY_ACTIVATION_PROTOCOL } from './protocol';
import { takeRegistrationSnapshot } from './registrations';

const ORIGIN = 'https://client.example';
const OWN = { scopeURL: `${ORIGIN}/`, scriptURL: `${ORIGIN}/worker.js`, buildId: '1' };

class FakeWorker extends EventTarget {
  readonly state = 'activated';
  constructor(
    readonly scriptURL: string,
    private readonly answer: object,
  ) {
    super();
  }
  postMessage(data: unknown, ports: MessagePort[]) {
    void answerRequest({ data, ports }, () => ({ ...this.answer }));
  }
}

const register = (scope: string, active: FakeWorker) => ({ scope, active, installing: null, waiting: null });
const own = register(
  OWN.scopeURL,
  new FakeWorker(OWN.scriptURL, { handler: LEGACY_ACTIVATION_PROTOCOL, identity: OWN }),
);
/**
 * Answers without a handler or an identity, so `identify` finds nothing if this worker is asked at
 * all. Under `/admin/` it is filtered out before that.
 */
const foreign = (path: string) => register(ORIGIN + path, new FakeWorker(`${ORIGIN}/other.js`, {}));

afterEach(() => void vi.unstubAllGlobals());

test.each([
  { name: 'another application may have a worker', looks: [[own, foreign('/admin/')]] },
  { name: 'another application may get a worker meanwhile', looks: [[own], [own, foreign('/admin/')]] },
  {
    name: 'another application must not have taken the root',
    looks: [[foreign('/')]],
    code: 'LEGACY_ADMISSION_REGISTRATIONS',
  },
])('$name', async ({ looks, code }) => {
  // The snapshot lists the registrations twice. Each look is used once and the last one repeats,
  // so two looks show a change between the listings, and one shows none.
  const getRegistrations = async () => (looks.length > 1 ? looks.shift() : looks[0]);
  vi.stubGlobal('navigator', { serviceWorker: { getRegistrations } });
  const taking = takeRegistrationSnapshot(createPwaPolicy({}, OWN));
  await (code ? expect(taking).rejects.toMatchObject({ code }) : expect(taking).resolves.toEqual([OWN]));
});
