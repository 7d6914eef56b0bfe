/*
 * Holds the channel entries by id and ties their lifetime to connections. `getOrAdd` finds or
 * creates an entry and registers a listener; the entry removes itself through `removeById` when
 * its last one leaves. A subscriber watches the table for both events and passes them to the
 * connector, so the model itself knows nothing of sockets.
 */
import { reactionOf, Store, treeEventFilters } from '@pelora/framework';
import type { ServiceChannel } from '@pelora/service-channel';
import { type Instance, types } from 'mobx-state-tree';

import { type ServiceChannelAuth, toChannelId } from './ServiceChannelAuth';
import { ServiceChannelConnector } from './ServiceChannelConnector';
import { type ServiceChannelEntry, ServiceChannelStore } from './ServiceChannelStore';

/** The caller hands `listenerId` to the entry's `removeListener` when it no longer needs the room. */
export type GetServiceChannel = (
  auth: ServiceChannelAuth,
  listenerId?: string,
) => { listenerId: string; serviceChannel: ServiceChannelEntry };

const ServiceChannelTable = types
  .model('ServiceChannelTable', { table: types.map(ServiceChannelStore) })
  .views((self) => ({
    getById: (id: string) => self.table.get(id),
    get: (auth: ServiceChannelAuth) => self.table.get(toChannelId(auth)),
  }))
  .actions((self) => ({
    getOrAdd(auth: ServiceChannelAuth, listenerId: string = crypto.randomUUID()) {
      // The listener is part of the new entry from the start, because an entry without one removes
      // itself.
      if (!self.get(auth))
        self.table.put({ id: toChannelId(auth), auth: { ...auth }, listeners: { [listenerId]: true } });
      const serviceChannel = self.get(auth);
      if (!serviceChannel) throw new Error('Service channel not found after adding');
      // Needed for an entry that was there before. For a new one it sets the same key again, which
      // changes nothing.
      serviceChannel.addListener(listenerId);
      return { listenerId, serviceChannel };
    },
    removeById: (id: string) => void self.table.delete(id),
  }));

type Dependencies = { coreApi: { serviceChannel: ServiceChannel } };
type Context = { instance: Instance<typeof ServiceChannelTable>; dependencies: Dependencies };

const ChangeServiceChannelsSubscriber = reactionOf(({ instance, dependencies }: Context) => {
  const connector = new ServiceChannelConnector(dependencies.coreApi.serviceChannel);
  // The id is taken from the value: in the path it is escaped.
  const connect = ({ id }: { id: string }) => {
    // A patch carries a plain snapshot, while the connector needs the live entry with its actions.
    const entry = instance.getById(id);
    if (entry) connector.connect(entry);
  };
  // The pattern ends after one path segment, so an added listener, which lies deeper, opens no
  // connection. Removal is caught as a call of `removeById`, whose argument is the plain id. The
  // last step closes what is still open when the table is destroyed.
  const ends = [
    treeEventFilters.onPatch(instance, connect, { operationName: 'add', pathRegExp: /^\/table\/[^/]+$/ }),
    treeEventFilters.onMiddleware(instance, (id: string) => connector.disconnect(id), {
      actionName: 'removeById',
      type: 'action',
    }),
    () => connector.disconnectAll(),
  ];
  return () => {
    for (const end of ends) end();
  };
});

/** The room channels in use. Each is connected for as long as somebody holds it. */
export function createServiceChannelTable(dependencies: Dependencies) {
  return new Store(() => ServiceChannelTable.create(), {
    dependencies,
    executableActionFactories: {},
    reactions: [ChangeServiceChannelsSubscriber],
    // Only `getOrAdd` is handed out. Callers give up a room through its listener, so they can't
    // remove one that others still use.
    instanceToPublicAPI: (instance): { getOrAdd: GetServiceChannel } => ({ getOrAdd: instance.getOrAdd }),
  }).getPublicAPI();
}
