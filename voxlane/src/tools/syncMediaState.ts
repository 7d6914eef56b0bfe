import type { ConnectorEvents } from '../bus/connectorEvents';
import type { EventSource } from '../bus/eventSet';
import { createConnectorLogger } from '../logger';

type Connector = Pick<EventSource<ConnectorEvents>, 'on'>;
type Command = 'StartMainCam' | 'StopMainCam' | 'StartMic' | 'StopMic';
type Event = { isSyncForced: boolean };

function createSubscriber(command: Command, name: keyof ConnectorEvents) {
  const log = createConnectorLogger(`resolveOn${command}`);
  return (connector: Connector, listener: (event: Event) => void): (() => void) => {
    log(`on${command}`);
    return connector.on(name, (event) => listener(event as Event));
  };
}

/** The server's wishes for camera and microphone. */
const onStartMainCam = createSubscriber('StartMainCam', 'api:admin:start-main-cam');
const onStopMainCam = createSubscriber('StopMainCam', 'api:admin:stop-main-cam');
const onStartMic = createSubscriber('StartMic', 'api:admin:start-mic');
const onStopMic = createSubscriber('StopMic', 'api:admin:stop-mic');

const SUBSCRIBERS = {
  StartMainCam: onStartMainCam,
  StopMainCam: onStopMainCam,
  StartMic: onStartMic,
  StopMic: onStopMic,
};

/** A forced wish is carried out; the others leave the choice to the user. */
export type SyncMediaHandlers = Record<`on${Command}${'Forced' | 'NotForced'}`, () => void>;

export function createSyncMediaState({ sipConnector }: { sipConnector: Connector }) {
  let subscriptions: (() => void)[] = [];
  const stop = () => {
    for (const unsubscribe of subscriptions) unsubscribe();
    subscriptions = [];
  };
  return {
    start(handlers: SyncMediaHandlers): void {
      stop();
      subscriptions = (Object.keys(SUBSCRIBERS) as Command[]).map((command) =>
        SUBSCRIBERS[command](sipConnector, ({ isSyncForced }) =>
          handlers[`on${command}${isSyncForced ? 'Forced' : 'NotForced'}`](),
        ),
      );
    },
    stop,
  };
}
