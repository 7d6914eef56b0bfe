/*
 * Runs the SDK's notification worker as soon as this script loads.
 */
import { runNotificationWorker } from '@pelora/sdk/web/notification-worker';

runNotificationWorker();
