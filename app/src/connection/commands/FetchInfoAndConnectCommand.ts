/*
 * Connects to the server with fetched parameters and turns the outcome into changes of the PIN
 * form. The connection service asks for the parameters through `getParameters`, and `finish` waits
 * for the connection and sorts the result. It resolves to true or false for a connection that was
 * made or refused, and rejects only for cancellation and ignorable errors. Other failures go
 * through `reportFailure`, which lets the classifier pick the effect.
 */
import { CANCEL_ERROR_ID, type AbortableRequest } from '@pelora/async';
import { createFeatureLogger } from '@pelora/features';

import type { PinForm } from '../contracts';
import { hasIgnorableError } from '../failures';
import type { FetchInfoEffectsPort } from '../ports';
import { classifyFetchInfoConnectError } from '../services/connect/connectionErrors';
import { FetchInfoParametersRequester } from '../services/connect/FetchInfoParametersRequester';
import { ConnectionStateCommand } from './ConnectionStateCommand';

const log = createFeatureLogger('fetchInfoAndConnectToServer');

/** Connects with the credentials that the server gives for a conference, and asks for its PIN when one is needed. */
export class FetchInfoAndConnectCommand extends ConnectionStateCommand<PinForm, boolean> {
  protected runCommand(form: PinForm): AbortableRequest<boolean> {
    const { sipConnectionService: connection } = this.services;
    const { configuration, options } = connection.setup;
    const { displayName, sipServerUrl, conference, isRegisteredUser } = configuration.getConnectionParameters();
    const { serverApi, coreApi } = this.dependencies;
    const effects = coreApi.fetchInfoEffects;
    // These checks come before the requester exists, so a throw leaves nothing to dispose, and the
    // base class makes it a rejection.
    if (!sipServerUrl) throw new Error('Not enough data to connect: sipServerUrl');
    if (!displayName) throw new Error('Not enough data to connect: displayName');
    if (!effects) throw new Error('ConnectionState fetch-info is not configured');

    const builder = new FetchInfoParametersRequester({ effects, options, serverApi });
    const connect = connection.connectWithParameters({
      async getParameters() {
        // The PIN is read when the parameters are asked for, not when the command starts.
        const request = builder.request({ displayName, sipServerUrl, conference, isRegisteredUser, pin: form.pin });
        const parameters = await request.promise;
        builder.onConnectResult(parameters, true);
        return parameters;
      },
      cancelParameters: () => builder.dispose(),
    });

    let isAborted = false;
    const finish = async () => {
      try {
        const { isSuccessful } = await connect.promise;
        // The connection may still succeed after an abort. Throwing here keeps that late success
        // from changing the form.
        if (isAborted) throw Object.assign(new Error('Connection request canceled'), { id: CANCEL_ERROR_ID });
        if (isSuccessful) {
          form.setIsRequiredPin(false);
          form.setIsInvalidPin(false);
        } else {
          effects.onSessionId(undefined);
        }
        return isSuccessful;
      } catch (error) {
        // Passed on so that the base class can tell a cancellation from a failure. Anything else
        // is reported and becomes `false`.
        if (isAborted || hasIgnorableError(error)) throw error;
        this.reportFailure(error, form, effects);
        return false;
      } finally {
        builder.dispose();
      }
    };
    const abort = () => {
      isAborted = true;
      connect.abort();
    };
    return { promise: finish(), abort };
  }

  private reportFailure(reason: unknown, form: PinForm, effects: FetchInfoEffectsPort): void {
    const { connectionErrors } = this.dependencies.coreApi;
    effects.onSessionId(undefined);
    classifyFetchInfoConnectError(reason, {
      classifier: this.dependencies.serverApi,
      connectionErrors,
      effects: {
        // The first refusal asks for a PIN, and a refusal while one is required marks it as
        // invalid. For example, `isRequiredPin` goes from false to true on the first run, and a
        // second refused run then sets `isInvalidPin`.
        onUnauthorized: () => (form.isRequiredPin ? form.setIsInvalidPin(true) : form.setIsRequiredPin(true)),
        onBadAuth: (values) => {
          connectionErrors.onConnectServerFailed(values);
          form.setIsRequiredPin(false);
          // Not awaited: the command answers `false` without waiting for the disconnect, whose
          // failure is only logged.
          this.services.sipConnectionService
            .disconnectFromServer()
            .catch((failure: unknown) => log('disconnect error: ', failure));
        },
        onWrongServerDateTime: () => effects.onWrongServerDateTime(),
        onForbidden: (values) => effects.onForbidden(values),
      },
    });
  }
}
