import { createAbortableRequest, createCancelError } from '@pelora/async';
import type { OfferRequestEmitter } from '@pelora/framework';
import { reaction } from 'mobx';

export type CallPreparationPorts = {
  signalizatorCancelGroupCall: Pick<OfferRequestEmitter, 'offerRequest' | 'onOfferRequest'>;
  connectionSettingsStore: { readonly currentProfileId?: string; readonly sipServerUrl?: string };
};

/**
 * For what has to happen before a call can be placed. Whatever gives up new calls ends it, and so do the next preparation and
 * another profile: it rejects with a cancel error at once, and `signal` tells `prepare` to take back what it has begun.
 */
export function prepareCall<Result>(
  { signalizatorCancelGroupCall: newCalls, connectionSettingsStore: settings }: CallPreparationPorts,
  prepare: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  newCalls.offerRequest();
  const controller = new AbortController();
  const preparation = createAbortableRequest(() => prepare(controller.signal), 'prepareCall');
  const giveUp = () => {
    preparation.abort();
    controller.abort(createCancelError('prepareCall'));
  };
  const stopListening = newCalls.onOfferRequest(giveUp);
  const stopWatching = reaction(() => `${settings.currentProfileId} ${settings.sipServerUrl}`, giveUp);
  return preparation.promise.finally(() => {
    stopListening();
    stopWatching();
  });
}
