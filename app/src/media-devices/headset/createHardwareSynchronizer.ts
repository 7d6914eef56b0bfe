/*
 * Turns wishes to start or stop a headset into a queue of operations on a single connector. A
 * start shows REQUESTED at once and connects when its turn comes; a stop clears the status at once
 * and closes the device in its turn. Every start or stop outdates the operations before it, which
 * they notice through isCurrent. Once connected, the lights follow the calls through control, and
 * the buttons reach the app through commands.
 */
import { stackPromises } from '@pelora/async';
import { createFeatureLogger } from '@pelora/features';
import { OperationRelevance } from '@pelora/framework';
import { HeadsetConnector, type FoundHeadset } from '@pelora/hardware-connector';

import { createHeadsetCallCommands, type HeadsetPeers } from './createHeadsetCallCommands';
import { resolveControlHardware } from './resolveControlHardware';

const log = createFeatureLogger('createHardwareSynchronizer');

/** Connects and disconnects a headset, one wish after the other. Neither fails: the status tells what came of it. */
export function createHardwareSynchronizer(peers: HeadsetPeers) {
  const { hardwareInteraction, userMediaStore } = peers;
  const status = userMediaStore.supportedHardwareActions;
  const connector = new HeadsetConnector();
  const operations = stackPromises<void>({ noRejectIsNotActual: true });
  const relevance = new OperationRelevance();
  // A light command that fails ends the whole connection, so the status doesn't stay SYNCED with a
  // headset that no longer follows.
  const control = resolveControlHardware(() => void stop());
  const commands = createHeadsetCallCommands(peers);
  const hasMutedAudio = () => userMediaStore.isFakeMic || userMediaStore.isMutedAudio;

  // The immediate half of stopping: it outdates a connect under way and ends the light updates,
  // but leaves the device open until disconnect runs.
  function reset(): void {
    relevance.cancelOperations();
    control.unsubscribe();
    status.setNotSyncedHardwareWithResetSupportedActions();
  }

  function disconnect(): Promise<void> {
    return connector.disconnect().catch((error: unknown) => log('failed to disconnect device', error));
  }

  async function connect(found: FoundHeadset, isCurrent: () => boolean): Promise<void> {
    const { isCallActive, isRingActive, isLockedToggleMute } = hardwareInteraction.getState();
    await connector.connect(found, {
      deviceState: { isCallActive, isRingActive, isMuted: hasMutedAudio() },
      isLockedToggleMute,
      subscriptions: {
        // A press that arrives after a stop or a newer start is dropped.
        onAnswerIncomingCall: () => isCurrent() && commands.onAnswerIncomingCall(),
        onRejectIncomingCall: () => isCurrent() && commands.onRejectIncomingCall(),
        onEndCall: () => isCurrent() && commands.onEndCall(),
        onPhoneMute: (isMuted) => isCurrent() && commands.onPhoneMute(isMuted),
      },
    });
    // The lock may have changed while the headset was being opened.
    await connector.setIsLockedToggleMute(hardwareInteraction.getState().isLockedToggleMute);
    // The wish may have changed during the awaits above. The device is closed again, but the
    // status is left alone, since it belongs to the later wish.
    if (!isCurrent()) {
      await disconnect();
      return;
    }
    control.subscribe(connector, { hardwareInteraction, hasMutedAudio });
    status.setSyncedHardwareWithSupportedActions(found.deviceConfiguration.supportedActions);
  }

  function start(found: FoundHeadset): Promise<void> {
    const operationId = relevance.startOperation();
    const isCurrent = () => relevance.hasCurrent(operationId);
    control.unsubscribe();
    status.setRequestedHardware();
    return operations.run(async () => {
      try {
        if (isCurrent()) await connect(found, isCurrent);
      } catch (error) {
        log('failed to connect device', error);
        // An outdated failure must not reset: that would cancel the newer start and overwrite its
        // REQUESTED. The device is closed in either case.
        if (isCurrent()) reset();
        await disconnect();
      }
    });
  }

  function stop(): Promise<void> {
    reset();
    return operations.run(disconnect);
  }

  return { start, stop };
}
