/*
 * Translates the server's media events into a device and a command name and hands both to
 * `runCommand`. One listener object is made up front and shared by `subscribe` and `unsubscribe`,
 * so the same subscriber can be started again for another room.
 */
import { connectorTools, type SipConnectorFacade } from '@pelora/voxlane';

import type { MediaDevice } from '../../ports';
import type { ServerCommandName } from './resolveProcessServerCommands';

export function createServerMediaCommandsSubscriber({
  facade,
  runCommand,
}: {
  facade: Pick<SipConnectorFacade, 'sipConnector'>;
  runCommand: (device: MediaDevice, name: ServerCommandName) => void;
}) {
  const commands = connectorTools.createSyncMediaState(facade);
  return {
    subscribe: () =>
      commands.start({
        // The pairs must match exactly: the name alone selects what is done to the device, and
        // `runCommand` never sees the event.
        onStartMainCamForced: () => runCommand('camera', 'processStartForced'),
        onStartMainCamNotForced: () => runCommand('camera', 'processStartNotForced'),
        onStopMainCamForced: () => runCommand('camera', 'processStopForced'),
        onStopMainCamNotForced: () => runCommand('camera', 'processStopNotForced'),
        onStartMicForced: () => runCommand('microphone', 'processStartForced'),
        onStartMicNotForced: () => runCommand('microphone', 'processStartNotForced'),
        onStopMicForced: () => runCommand('microphone', 'processStopForced'),
        onStopMicNotForced: () => runCommand('microphone', 'processStopNotForced'),
      }),
    unsubscribe: commands.stop,
  };
}
