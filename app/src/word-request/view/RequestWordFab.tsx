/*
 * Draws the hand button in its two shapes. Each mounted button owns a store, made in an effect and
 * destroyed with it, and reads it through the presenter. One flag, whether the request stands,
 * decides the icon, the title and the action together, so a click does what the button shows.
 */
import { CircularProgress, Fab, useFormatMessage } from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { TOUR_TEST_IDS } from '../../test-ids';
import type { RequestWordAdapters } from '../store/context';
import { createRequestWordStore, type RequestWordStore } from '../store/RequestWordStore';
import { RequestWordPresenter } from './RequestWordPresenter';

type Shape = { shape?: 'rounded-square' };

/**
 * Being an observer, it renders again when a value changes that it has read through these
 * functions.
 */
const HandButton = observer(function HandButton({ store, shape }: Shape & { store: RequestWordStore }) {
  const formatMessage = useFormatMessage();
  const { hasActive, hasNoContent, hasActionInProgress, getActions } = usePropsView(RequestWordPresenter, { store });
  // Nothing is drawn, not even a disabled button, while the status of the request is unknown.
  if (hasNoContent()) return null;

  const isActive = hasActive();
  const action = getActions()[isActive ? 'stopRequestWordAction' : 'startRequestWordAction'];
  return (
    <Fab
      mini
      shape={shape}
      color={isActive && !shape ? 'primary' : 'split-button'}
      icon={isActive ? 'waving_hand' : 'front_hand'}
      active={isActive}
      title={formatMessage(isActive ? texts.cancelWordRequest : texts.startRequestWord)}
      disabled={action.hasDisabled()}
      loader={hasActionInProgress() && <CircularProgress active size="small" alignment="center" />}
      testid={TOUR_TEST_IDS.wordRequest[isActive ? 'cancelButton' : 'requestButton']}
      onClick={() => action.onClick()}
    />
  );
});

/** Each new adapter makes a new store, which asks the server again: keep them stable. */
function HandWithStore({ serverApi, coreApi, shape }: RequestWordAdapters & Shape) {
  // Undefined during the first render, because effects run after it; the component draws nothing
  // until the store is there.
  const [store, setStore] = useState<RequestWordStore>();
  useEffect(() => {
    const created = createRequestWordStore({ serverApi, coreApi });
    // oxlint-disable-next-line react/set-state-in-effect -- made while rendering, it might never be ended
    setStore(created);
    // Runs on unmount and also before the effect runs again for a changed adapter, so the old
    // store's listeners and shortcut are gone before the new one is made.
    return () => created.destroy();
  }, [serverApi, coreApi]);
  return store && <HandButton store={store} shape={shape} />;
}

export function RequestWordFab(adapters: RequestWordAdapters) {
  return <HandWithStore {...adapters} />;
}

/**
 * With a shape given, the button keeps the `split-button` color even while the request stands; the
 * round one turns `primary`.
 */
export function RequestWordSquaredFab(adapters: RequestWordAdapters) {
  return <HandWithStore {...adapters} shape="rounded-square" />;
}
