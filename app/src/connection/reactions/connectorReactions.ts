import { featuresLogger } from '@pelora/features';

import { syncAudioChannels } from '../audioChannels/syncAudioChannels';
import type { AutoConnectEventName } from '../ports';
import { defineReaction } from './defineReaction';

const AUTO_CONNECT_EVENTS: readonly AutoConnectEventName[] = [
  'before-attempt',
  'success',
  'failed-all-attempts',
  'limit-reached-attempts',
  'stop-attempts-by-error',
];

/** The one place where the statuses are written. */
export const SessionSnapshotSyncReaction = defineReaction(
  (coreApi) => coreApi,
  (_, { model, sip, own }) => {
    const { sessionManager } = sip.connector;
    const sync = () => {
      if (sip.hasActiveLifecycle()) model.statusesRoot.syncFromSessionSnapshot(sessionManager.getSnapshot());
    };
    sync();
    own(sessionManager.subscribe(sync));
    // A second caller takes the place of the first without a change of state, and the connector compares no more than that.
    own(sessionManager.subscribe(({ incoming }) => incoming.context, sync));
  },
);

export const ConnectorEffectsReaction = defineReaction(
  (coreApi) => coreApi.effects,
  (effects, { sip, own }) => {
    const { connector } = sip;
    const tellHealth = (isProblem: boolean) =>
      effects.onMainStreamHealthChanged({ isProblem, localPorts: [...connector.localPorts] });

    if (sip.setup.options.debug === true) {
      for (const name of connector.events.names) own(sip.subscribe(name, (payload) => featuresLogger(name, payload)));
    }
    own(sip.subscribe('call:remote-streams-changed', ({ streams }) => effects.onRemoteStreamsChanged(streams)));
    for (const name of AUTO_CONNECT_EVENTS) {
      own(sip.subscribe(`auto-connect:${name}`, () => effects.onAutoConnectEvent(name)));
    }
    own(
      sip.subscribe('main-stream-health:inbound-video-problem-detected', () => {
        if (!connector.callManager.hasSpectator()) tellHealth(true);
      }),
    );
    own(sip.subscribe('main-stream-health:inbound-video-problem-resolved', () => tellHealth(false)));
    own(sip.subscribe('main-stream-health:inbound-video-problem-reset', () => tellHealth(false)));
  },
);

export const AudioChannelsReaction = defineReaction(
  (coreApi) => coreApi.audioChannels,
  (port, { model, sip, own }) => own(syncAudioChannels({ port, model, connection: sip }).destroy),
);
