import { ServerApi } from '@pelora/vcs-api';
import { Agent, getGlobalDispatcher, setGlobalDispatcher } from 'undici';

import { startPracticeServer } from '../practiceServer';

/** For tests: a server of their own, and the real client's API to it over https. */
export async function startTestClient() {
  const server = await startPracticeServer();
  const before = getGlobalDispatcher();
  const trusting = new Agent({ connect: { ca: server.certificate } });
  setGlobalDispatcher(trusting);

  const serverUrl = server.host;
  const tokens = { getActiveAccessToken: (): string | undefined => undefined };
  const api = new ServerApi({ tokenCollection: { getActiveAccessToken: () => tokens.getActiveAccessToken() } });
  return {
    api,
    serverUrl,
    setToken(token: string | undefined) {
      tokens.getActiveAccessToken = () => token;
    },
    /** The access token of one of the server's accounts. */
    async signIn(name: string): Promise<string> {
      const { accessToken } = await api.requestJwtToken({ serverUrl, name, password: 'practice' }).promise;
      return accessToken.token;
    },
    async stop() {
      setGlobalDispatcher(before);
      await trusting.close();
      await server.close();
    },
  };
}
