/*
 * Builds connection parameters in three stages: the server's address, the credentials for the
 * conference and its PIN, then a pause. Each stage goes through the inherited runner, so a cancel
 * can end it. The session id is held back under the finished parameters until onConnectResult is
 * given that same object.
 */
import { createCancelableDelay } from '@pelora/async';
import type { ConnectionParameters } from '@pelora/voxlane';

import type { ConnectRequestParameters } from '../../contracts';
import type { FetchInfoEffectsPort } from '../../ports';
import { ParametersBuilder, toConnectionParameters, type BuilderInputs } from './ParametersBuilder';

/** Between the server's answer and the use of the credentials in it. */
const PAUSE_MS = 1000;

/** Builds parameters with the credentials that the server hands out for a conference's number and PIN. */
export class FetchInfoParametersRequester extends ParametersBuilder {
  private readonly effects: Pick<FetchInfoEffectsPort, 'onSessionId'>;
  /**
   * Keyed by object identity, so a copy of the parameters finds no session. Weak keys let
   * parameters that never get a result be collected.
   */
  private readonly sessionIds = new WeakMap<ConnectionParameters, string | undefined>();

  constructor({ effects, ...inputs }: BuilderInputs & { effects: Pick<FetchInfoEffectsPort, 'onSessionId'> }) {
    super(inputs);
    this.effects = effects;
  }

  /** Publishes the session that belongs to these very parameters. */
  onConnectResult(parameters: ConnectionParameters, isSuccessful: boolean): void {
    const sessionId = this.sessionIds.get(parameters);
    // Removed whatever the result, so the same parameters publish their session at most once.
    this.sessionIds.delete(parameters);
    if (!this.isDisposed && isSuccessful && sessionId !== undefined) this.effects.onSessionId(sessionId);
  }

  protected async build(parameters: ConnectRequestParameters, check: () => void): Promise<ConnectionParameters> {
    const { sipServerUrl, conference = '', pin } = parameters;
    const { serverApi, options } = this.inputs;
    const address = await this.requestAddress(sipServerUrl, check);
    const info = await this.runner.requestStage(() => serverApi.fetchInfo({ sipServerUrl, conference, pin }), check);
    // The pause is a stage like the others: cancelling it aborts the delay, and build goes no
    // further.
    await this.runner.requestStage(() => {
      const promise = createCancelableDelay(PAUSE_MS);
      return { promise, abort: () => promise.cancel() };
    }, check);
    // The address's own maxAvailableResolution is deliberately overridden with undefined.
    const result = {
      ...toConnectionParameters(parameters, { ...address, maxAvailableResolution: undefined }, options),
      user: info.number,
      password: info.password,
    };
    this.sessionIds.set(result, info.sessionId);
    return result;
  }
}
