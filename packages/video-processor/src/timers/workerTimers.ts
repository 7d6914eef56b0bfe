/*
 * Starts the timer worker inside a worker scope: incoming messages go to handleMessage, and
 * replies go out through postMessage.
 */
import { workerScope } from '../workerScope';
import type { TimerRequest } from './messages';
import { TimerWorker } from './timerWorker';

// oxlint-disable-next-line unicorn/require-post-message-target-origin -- a worker has none
const timers = new TimerWorker((reply) => workerScope.postMessage(reply));
workerScope.addEventListener('message', ({ data }: MessageEvent<TimerRequest>) => timers.handleMessage(data));
