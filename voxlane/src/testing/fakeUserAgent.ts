import type { UA } from '@pelora/telvon';

import { type CallOptions, FakeServerCall } from './fakeServerCall';

/** A user agent that only places calls, each to a fake server. Connections are tested with the real one. */
export class FakeUserAgent {
  readonly calls: FakeServerCall[] = [];
  readonly targets: string[] = [];

  asUserAgent(): UA {
    return this as unknown as UA;
  }

  call(target: string, options: CallOptions): FakeServerCall {
    const call = new FakeServerCall(options);
    this.targets.push(target);
    this.calls.push(call);
    call.announceConnection();
    return call;
  }
}
