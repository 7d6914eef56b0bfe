/*
 * Keeps the display name form in an overlay whose `active` flag follows the stores. Nothing here
 * closes it by hand: as soon as a name is stored, the flag turns false and the prompt goes.
 */
import { Modal, Portal, PositioningOverlay } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { DisplayNameForm } from '../../first-run';
import { useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { WithStores } from '../stores';

/** Nobody can call without a name, so this question can't be cancelled. */
export const DisplayNamePrompt = observer(function DisplayNamePrompt({
  stores: { appState, appSettingsState, connectionSettingsStore, actionsOrchestrator },
}: WithStores) {
  const formatMessage = useMessages();
  const isAskedElsewhere = appSettingsState.isInitialSetupMode || appSettingsState.isDeepLinkMode;
  // Until the state is loaded, a missing name proves nothing, so the prompt waits for `isLoaded`.
  // In initial setup or deep link mode it stays inactive even without a name.
  const isActive = appState.isLoaded && !connectionSettingsStore.displayName && !isAskedElsewhere;
  return (
    <Portal>
      <PositioningOverlay centered withBackdrop zIndexHighest active={isActive}>
        <Modal withBackdrop testid={TOUR_TEST_IDS.firstRun.overlays.setup}>
          <DisplayNameForm
            connectionSettingsStore={connectionSettingsStore}
            actionsOrchestrator={actionsOrchestrator}
            confirmButtonTitle={formatMessage(texts.next)}
          />
        </Modal>
      </PositioningOverlay>
    </Portal>
  );
});
