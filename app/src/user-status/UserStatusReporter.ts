import { createDebugLogger } from '@pelora/features';
import { TimeoutRequester } from '@pelora/timeout-requester';

export type UserStatus = 'registered' | 'inCall' | 'offline';

interface StatusOperation {
  /** `timeToLeave` is in seconds. */
  requestChangeContactStatus(change: { status: UserStatus }): {
    response: Promise<{ timeToLeave?: number }>;
    abort: () => void;
  };
}

export interface UserStatusServerApi extends StatusOperation {
  /** The same operation with the server and the token of now, which a sign-out takes away. */
  keepAccess(): StatusOperation;
}

const DEFAULT_REQUEST_INTERVAL = 20_000;

const debug = createDebugLogger('SendUserStatus: ServerApi');

/** Tells the server each change of the user's status, and repeats all but "offline" when the server would forget it. */
export class UserStatusReporter {
  private status: UserStatus = 'offline';
  private readonly repetition = new TimeoutRequester();
  private request: { abort: () => void } | undefined;
  private lastAccess: StatusOperation | undefined;

  constructor(private readonly serverApi: UserStatusServerApi) {}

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
    const access = this.lastAccess;
    this.lastAccess = undefined;
    await access?.requestChangeContactStatus({ status: 'offline' }).response;
  }

  private async send(): Promise<void> {
    this.lastAccess = this.serverApi.keepAccess();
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
