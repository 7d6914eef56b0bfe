import type { OwnServer } from '@pelora/practice-server/page';
import { stopCameras, Visitor } from '@pelora/practice-server/visitor';
import { noop } from '@pelora/utils';
import { when } from 'mobx';
import { onTestFinished } from 'vitest';

import type { Root } from '../root';
import { executeAction } from '../shared';
import type { PracticeLogin } from './signIn';
import { startTestPage, type TestPageOptions } from './startTestPage';
import { waitUntilRegistered, watchSip } from './watchSip';

export type CallPage = Awaited<ReturnType<typeof startCallPage>>;

/** A page that is registered and knows its devices; by default Ben's. `sip` is what it sends. */
export async function startCallPage(options: TestPageOptions = {}) {
  const sip = watchSip();
  const page = await startTestPage({ signedInAs: 'ben', ...options });
  await Promise.all([waitUntilRegistered(page.root), when(() => page.root.appState.isLoaded)]);
  return { ...page, sip };
}

/** Calls on the user connection, and waits until the call is in its room. */
export async function placeCall(root: Root, conference: string): Promise<void> {
  const connection = root.userConnectionStateStore;
  await executeAction(root.callMediaCoordinatorStore.executableActions.callToServer, { connection, conference });
  await when(() => connection.state.getConferenceToken() !== undefined);
}

export async function hangUp(root: Root): Promise<void> {
  await executeAction(root.callMediaCoordinatorStore.executableActions.hangUpCall, undefined);
  await when(() => !root.hasCallInProgress());
}

/** The ids of the messages and questions that are on the screen. */
export const shownMessages = ({ notificationsStore }: Root): string[] =>
  notificationsStore.notifications.filter(({ shown }) => shown).map(({ message }) => message);

const PRACTICE_ACCOUNT = /^100\d$/;

function nameDirectRoom(session: Visitor['session'], own: string, other: string): void {
  const parties = session.direction === 'outgoing' ? [own, other] : [other, own];
  const extraHeaders = [
    `x-webrtc-enter-room: p2p${parties.join('to')}`,
    `x-webrtc-participant-name: ${other}`,
    'x-webrtc-is-direct-p2p: true',
  ];
  // The call may be over before the answer.
  session.sendInfo('application/pelora.webrtc.roomname', undefined, { extraHeaders }).catch(noop);
}

/** Somebody else at the same server, without a page. */
export async function actAs({ url, host }: OwnServer, username: PracticeLogin) {
  const headers: Record<string, string> = {};
  /** Asks the server's API below `/api/`, and rejects when it refuses. */
  async function ask<Answer = unknown>(method: string, path: string, body?: object): Promise<Answer> {
    const answer = await fetch(`${url}/api/${path}`, { method, headers, body: JSON.stringify(body) });
    const text = await answer.text();
    if (!answer.ok) throw new Error(`${path} answered ${answer.status}: ${text}`);
    return JSON.parse(text || 'null') as Answer;
  }
  const { token } = await ask<{ token: string }>('POST', 'v1/auth/jwt', { username, password: 'practice' });
  headers.Authorization = `Bearer ${token}`;

  return {
    ask,
    /** What the server knows of a participant's devices. */
    async readDevices(conference: string, number: string) {
      type Found = { data: { participant: { params: { remoteCam: boolean; remoteMic: boolean } } } };
      const { params } = (await ask<Found>('GET', `v1/participant/${conference}/${number}`)).data.participant;
      return { camera: params.remoteCam, microphone: params.remoteMic };
    },
    /** A bare client of that account, which can call and be called until the test's end. */
    async register(name?: string): Promise<Visitor> {
      const self = await ask<{ identity: string; registrationPassword: string }>('GET', 'v2/auth/self');
      const visitor = await Visitor.start({ host, name, number: self.identity, secret: self.registrationPassword });
      // Between two clients no server names the room: each does so for the other.
      visitor.ua.on('newRTCSession', ({ session }) => {
        const other = session.remote_identity?.uri.user ?? '';
        if (PRACTICE_ACCOUNT.test(other))
          session.once('confirmed', () => nameDirectRoom(session, self.identity, other));
      });
      onTestFinished(() => {
        visitor.ua.stop();
        stopCameras();
      });
      return visitor;
    },
  };
}
