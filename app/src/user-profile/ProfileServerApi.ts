import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';

type Operations = 'requestProfileConnected' | 'requestConference';

/** What the profile asks of the server of the current connection profile, or of another that the caller names. */
export class ProfileServerApi {
  constructor(
    private readonly apis: {
      regular: Pick<ServerApiBinding<ServerApi>, Operations | 'getServerUrl'>;
      source: Pick<ServerApi, Operations>;
    },
  ) {}

  getServerUrl(): string {
    return this.apis.regular.getServerUrl();
  }

  requestProfileConnected() {
    return this.apis.regular.requestProfileConnected({});
  }

  requestConference({ conference, serverUrl }: { conference: string; serverUrl?: string }) {
    return serverUrl
      ? this.apis.source.requestConference({ conference, serverUrl })
      : this.apis.regular.requestConference({ conference });
  }
}
