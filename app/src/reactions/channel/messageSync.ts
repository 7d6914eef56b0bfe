/*
 * Carries a room's messages both ways for one store entry: valid messages from the server's room
 * event go into the entry's input queue, and what its output queue yields goes out as
 * notifications. Both halves start together and give back a stop function each, which the exported
 * function joins into one. Rejected calls to the connection are logged here and not passed on to
 * the caller.
 */
import { stackPromises } from '@pelora/async';
import type { ServiceChannel } from '@pelora/service-channel';
import { isValidObject, isValidString } from '@pelora/utils';

import { createChannelLogger } from './createChannelLogger';
import { ReactionMessageGuards } from './ReactionMessage';
import { drainQueue, type ServiceChannelEntry } from './ServiceChannelStore';
import { ROOM_EVENT, ROOM_NOTIFICATION } from './wire';

/** Not the message itself: whoever is in the room could fill the log with it. */
function describeStranger(data: unknown) {
  const type = isValidObject(data) ? data.type : undefined;
  // For `undefined`, `JSON.stringify` returns `undefined` and not a string, hence the `?.`: such a
  // message is logged with type 'undefined' and no length.
  return { type: isValidString(type) ? type.slice(0, 40) : typeof data, length: JSON.stringify(data)?.length };
}

function startReceiveInputMessagesSubscriber(serviceChannel: ServiceChannel, entry: ServiceChannelEntry) {
  const { id } = entry;
  const log = createChannelLogger('ReceiveInputMessagesSubscriber', entry.auth);
  // The answer is not awaited. The listener below is attached in the same run, so it is in place
  // before any event can be handled.
  serviceChannel.subscribe(id, ROOM_EVENT).catch((error: unknown) => log('error', error));
  const off = serviceChannel.on(id, ROOM_EVENT, (value) => {
    const data = isValidObject(value) ? value.data : undefined;
    if (ReactionMessageGuards.hasValidReceivedMessage(data)) entry.pushToInputReactions(data);
    else log('skip invalid message: ', describeStranger(data));
  });
  return () => {
    off();
    // The socket is usually closed before the answer.
    serviceChannel.unsubscribe(id, ROOM_EVENT).catch((error: unknown) => log('unsubscribe unanswered', error));
  };
}

function startSendOutputMessagesSubscriber(serviceChannel: ServiceChannel, entry: ServiceChannelEntry) {
  const { id, auth } = entry;
  const log = createChannelLogger('SendOutputMessagesSubscriber', auth);
  const sends = stackPromises<void>({ noRejectIsNotActual: true });
  const stopDraining = drainQueue(entry.outputMessages, (data) => {
    // The catch belongs to the task itself, so a failed send is logged and the task still fulfils.
    void sends.run(() =>
      serviceChannel
        .notify(id, ROOM_NOTIFICATION, { room: auth.room, data })
        .catch((error: unknown) => log('error', error)),
    );
  });
  // Draining ends first, so that no message is handed to a runner that has already stopped.
  return () => {
    stopDraining();
    sends.stop();
  };
}

/** Moves messages between an entry's queues and its connection, which has logged in. Returns the end of it. */
export function startMessageSync(serviceChannel: ServiceChannel, entry: ServiceChannelEntry): () => void {
  const stopReceiving = startReceiveInputMessagesSubscriber(serviceChannel, entry);
  const stopSending = startSendOutputMessagesSubscriber(serviceChannel, entry);
  return () => {
    stopReceiving();
    stopSending();
  };
}
