import type { CallSessionEvents, UA } from '@pelora/telvon';

import { FakeCallSession } from './fakeCallSession';

type CallOptions = { extraHeaders?: readonly string[]; eventHandlers?: Record<string, (event: never) => void> };

/** A user agent that only places calls, each with a fake session. Connections are tested with the real one. */
export class FakeUserAgent {
  readonly configuration = { uri: { user: '2001', host: 'server.test' } };
  readonly calls: { target: string; options: CallOptions; session: FakeCallSession }[] = [];

  asUserAgent(): UA {
    return this as unknown as UA;
  }

  call(target: string, options: CallOptions = {}): FakeCallSession {
    const session = new FakeCallSession();
    session.isCallEstablished = false;
    for (const [name, handler] of Object.entries(options.eventHandlers ?? {})) {
      session.on(name as keyof CallSessionEvents, handler as () => void);
    }
    this.calls.push({ target, options, session });
    return session;
  }
}
