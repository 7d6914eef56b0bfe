import { createDebugLogger } from '@pelora/features';
import { TimeoutRequester } from '@pelora/timeout-requester';

export type UserStatus = 'registered' | 'inCall' | 'offline';

export interface UserStatusServerApi {
  /** `timeToLeave` is in seconds. */
  requestChangeContactStatus(change: { status: UserStatus }): {
    response: Promise<{ timeToLeave?: number }>;
    abort: () => void;
  };
}

const DEFAULT_REQUEST_INTERVAL = 20_000;

const debug = createDebugLogger('SendUserStatus: ServerApi');

/** Tells the server each change of the user's status, and repeats all but "offline" when the server would forget it. */
export class UserStatusReporter {
  private status: UserStatus = 'offline';
  private readonly repetition = new TimeoutRequester();
  private request: { abort: () => void } | undefined;
  /** As the last report has used it: a sign-out takes the server and the token away before "offline" is told. */
  private serverApi: UserStatusServerApi | undefined;

  constructor(private readonly getServerApi: () => UserStatusServerApi) {}

  /** Resolves when the server has answered, or the request has failed. */
  async report(status: UserStatus): Promise<void> {
    if (status === this.status) return;
    this.status = status;
    this.stop();
    debug('requestSetStatus', status);
    // It throws when the connection has just lost its server, which then can't be told anything.
    await (status === 'offline' ? this.sendOffline() : this.send()).catch(debug.resolveDebugByMessage('error'));
  }

  stop(): void {
    this.repetition.cancelRequest();
    this.request?.abort();
    this.request = undefined;
  }

  /** Nothing aborts it: the next user may sign in at once. */
  private async sendOffline(): Promise<void> {
    const { serverApi } = this;
    this.serverApi = undefined;
    await serverApi?.requestChangeContactStatus({ status: 'offline' }).response;
  }

  private async send(): Promise<void> {
    this.serverApi = this.getServerApi();
    const request = this.serverApi.requestChangeContactStatus({ status: this.status });
    this.request = request;
    const answer = await request.response.catch((error: unknown) => {
      if (this.request === request) debug('error', error);
    });
    if (this.request !== request) return;
    this.request = undefined;
    const delay = answer?.timeToLeave ? answer.timeToLeave * 1000 : DEFAULT_REQUEST_INTERVAL;
    this.repetition.request(() => void this.send(), delay);
  }
}
