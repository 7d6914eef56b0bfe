/*
 * Checks against a real notifications store that publishing the same device error repeatedly
 * leaves a single message.
 */
import { expect, test } from 'vitest';

import { createNotificationsStore, mapCommands, type Notificator } from '@pelora/notifications';

import { CaptureErrorNotificationPublisher } from './notifications';

test('camera and microphone that are missing together give one message', () => {
  const { notificator, state } = createNotificationsStore();
  // Wraps each command in an async function, so the publisher gets a promise from it.
  const commands = mapCommands(
    notificator,
    (command) =>
      async (...parameters) =>
        command(...parameters),
  );
  const publisher = new CaptureErrorNotificationPublisher(commands as Notificator);
  // Each round hides and then shows, so three rounds leave one message instead of three.
  for (let count = 0; count < 3; count += 1)
    publisher.publish({ source: 'devices', kind: 'cameraOrMicrophoneError', name: 'NotFoundError' });
  expect(state.shownByType.error.map(({ message }) => message)).toEqual(['cameraOrMicrophoneError']);
});
