/**
 * Sends a moderator's requests to a room's server over HTTP. `signIn` comes first: it fills in the
 * host and conference that `ask` builds its requests from, then stores the token that later
 * requests carry. The access object is changed in place and never replaced, so callers that hold
 * it see the new values.
 */
export type RoomAccess = { host: string; conference: string; token: string };

const RETRY_DELAY = 5000;
const VISITOR = '2004';

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Anna, who acts in a practice room without being in it. */
export function createModerator() {
  const access: RoomAccess = { host: '', conference: '', token: '' };

  async function ask(method: string, path: string, body?: object): Promise<Response> {
    const send = () =>
      fetch(`https://${access.host}/api/v1/${path}`, {
        method,
        headers: { Authorization: `Bearer ${access.token}` },
        body: JSON.stringify(body),
      });
    // A very busy computer takes too long for a handshake now and then.
    const answer = await send().catch(() => pause(RETRY_DELAY).then(send));
    // Only a fetch that fails outright is tried again, once, after 5 seconds; an error status
    // throws at once.
    if (!answer.ok) throw new Error(`${path} answered ${answer.status}`);
    return answer;
  }

  return {
    access,
    ask,
    async signIn(host: string, conference: string) {
      Object.assign(access, { host, conference });
      const answer = await ask('POST', 'auth/jwt', { username: 'anna', password: 'practice' });
      access.token = ((await answer.json()) as { token: string }).token;
    },
    async setVisitor(isThere: boolean) {
      const { conference } = access;
      await (isThere
        ? ask('POST', 'call', { conference, participants: [VISITOR] })
        : ask('DELETE', `participant/${conference}/${VISITOR}`));
    },
  };
}
