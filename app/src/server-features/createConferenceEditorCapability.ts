/*
 * Keeps one observable flag that is true while the user is authorized and the server can edit
 * conferences. It starts as false and follows both conditions once `connect` has started the
 * reaction.
 */
import { action, observable, reaction } from 'mobx';

import type { ConferenceEditorCapability } from './contracts';

export function createConferenceEditorCapability(): ConferenceEditorCapability {
  const isAvailable = observable.box(false);
  return {
    get isAvailableConferenceEditor() {
      return isAvailable.get();
    },
    hasAvailableConferenceEditor: () => isAvailable.get(),
    connect: ({ hasRegularAuthorization, hasEditorCapability }) =>
      reaction(
        () => hasRegularAuthorization() && hasEditorCapability(),
        action((holds: boolean) => isAvailable.set(holds)),
        { fireImmediately: true },
      ),
  };
}
