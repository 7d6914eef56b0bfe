/*
 * Ties the life of a share store to a mounted component and feeds the view from it. The core
 * inputs become a core API, an effect makes the store from that and the server API, and the
 * presenter turns the store into the props of the view.
 */
import { usePropsView } from '@pelora/framework';
import { useEffect, useMemo, useState } from 'react';

import { createShareContentStore, type ShareContentStore } from '../panel/createShareContentStore';
import {
  createShareContentCoreApi,
  type ShareContentCoreInputs,
  type ShareContentDependencies,
  type ShareContentServerApi,
} from '../panel/ports';
import { ShareContentPresenter } from './ShareContentPresenter';
import { ShareContentView } from './ShareContentView';

/**
 * Keyed by identity: a new `core` object on each drawing would give a new API, and with it a new
 * store, each time.
 */
const useShareContentCoreApi = (core: ShareContentCoreInputs) => useMemo(() => createShareContentCoreApi(core), [core]);

/** Not made while drawing: its reactions act at once, and a drawing may be thrown away. */
function useShareContentStore({ coreApi, serverApi }: ShareContentDependencies): ShareContentStore | undefined {
  const [store, setStore] = useState<ShareContentStore>();
  useEffect(() => {
    const made = createShareContentStore({ coreApi, serverApi });
    // oxlint-disable-next-line react/set-state-in-effect -- the store lives outside React, and is made once for a call
    setStore(made);
    // Runs at unmounting and also before the effect runs again, so a changed port destroys the old
    // store before the next is made.
    return () => made.destroy();
  }, [coreApi, serverApi]);
  return store;
}

function PresentedShareContent({ store }: { store: ShareContentStore }) {
  return <ShareContentView {...usePropsView(ShareContentPresenter, { store })} />;
}

function ShareContentContainer(ports: ShareContentDependencies) {
  const store = useShareContentStore(ports);
  // The first drawing has no store yet, as effects run after it; nothing shows until the store is
  // set.
  return store && <PresentedShareContent store={store} />;
}

export function ShareContentWiring({ core, server }: { core: ShareContentCoreInputs; server: ShareContentServerApi }) {
  return <ShareContentContainer coreApi={useShareContentCoreApi(core)} serverApi={server} />;
}
