/*
 * Runs the request for a server's address and keeps its progress as one status. The action reports
 * its start, answer, failure or cancellation as an event, and the model lets `nextValidatorStatus`
 * work out the status that follows. Callers get the action and two questions about the status; the
 * reason of a failure isn't kept in the model.
 */
import { isAlive, types, type Instance } from 'mobx-state-tree';

import type { AbortableRequest } from '@pelora/async';
import { isAbortedOrCanceled } from '@pelora/fetch-json';
import { SingleFlightExecutableAction, Store } from '@pelora/framework';

import { nextValidatorStatus, type ServerValidatorEvent, type ServerValidatorStatus } from './serverValidatorMachine';

type AddressAnswer = { isUnifiedAuth: boolean };
export type ServerIpApi = { requestServerIp(call: { serverUrl: string }): AbortableRequest<AddressAnswer> };

const ServerValidatorModel = types
  .model('ServerValidator')
  .volatile((): { status: ServerValidatorStatus } => ({ status: 'idle' }))
  .actions((self) => ({
    // The status changes here and nowhere else, so the state machine has a say in every step.
    send(event: ServerValidatorEvent) {
      self.status = nextValidatorStatus(self.status, event);
    },
  }));

type Context = { instance: Instance<typeof ServerValidatorModel>; dependencies: { serverApi: ServerIpApi } };

class ValidateServerAction extends SingleFlightExecutableAction<Context, { serverUrl: string }, AddressAnswer> {
  protected override initValidator(): void {
    // A finished check, failed or not, doesn't block the next one; a running one does.
    this.validator = { isValid: () => this.instance.status !== 'validating' };
  }

  protected override beforeRun(): void {
    // Must come before the answer, since the machine ignores success and error events unless it is
    // validating.
    this.instance.send('EVENT_START_VALIDATING');
  }

  protected run({ serverUrl }: { serverUrl: string }) {
    return this.dependencies.serverApi.requestServerIp({ serverUrl });
  }

  protected override hasCanceledError(error: unknown): boolean {
    return isAbortedOrCanceled(error);
  }

  protected override handleSuccessAction({ isUnifiedAuth }: AddressAnswer): void {
    this.instance.send(
      isUnifiedAuth ? 'EVENT_VALIDATION_SUCCESS_LOGIN_PASSWORD_PLUS_OAUTH' : 'EVENT_VALIDATION_SUCCESS_LOGIN_PASSWORD',
    );
  }

  protected override handleErrorAction(): void {
    this.instance.send('EVENT_VALIDATION_ERROR');
  }

  /** The next check may start at once. */
  protected override onCancel(): void {
    // A cancel can arrive after the store is destroyed, when the model may no longer be changed.
    // On a live model the event leads back to `idle`, which makes the action valid again.
    if (isAlive(this.instance)) this.instance.send('EVENT_CANCEL');
    super.onCancel();
  }
}

/** Asks whether a conferencing server answers at an address, and how it lets users sign in. One check at a time. */
export function createServerValidatorStore(dependencies: { serverApi: ServerIpApi }) {
  return new Store(() => ServerValidatorModel.create(), {
    dependencies,
    executableActionFactories: { validateServer: (context) => new ValidateServerAction(context) },
    reactions: [],
    instanceToPublicAPI: (model) => ({
      hasValidating: () => model.status === 'validating',
      // False says little by itself: it is the same before a check, during it, after a failure and
      // for a server with plain login.
      hasLoginPasswordPlusOAuth: () => model.status === 'successLoginPasswordPlusOAuth',
    }),
  }).getPublicAPI();
}
