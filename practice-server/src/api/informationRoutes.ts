import { randomInt } from 'node:crypto';

import { RouteRefusal, type Routes } from '../routes';
import { ok, readFields } from './handlers';
import type { World } from './world';

export const createInformationRoutes = (world: World): Routes => ({
  'GET /api/v1/address': ({ remoteAddress, headers }) => ({
    json: {
      ip: '127.0.0.1',
      remoteAddress,
      unified: true,
      // Under its other name it plays a server that has gone over to the unified sign-in.
      unified_auth: headers.host?.split(':')[0] === 'localhost',
      maxAvailableResolution: '1920x1080',
      // Nothing lies between a client and a server on the same computer.
      iceServers: [],
    },
  }),
  'GET /info': () => ({ json: { distribution: 'practice-server' } }),
  'GET /api/v2/version': () => ({ json: world.version }),
  'GET /api/v2/system/dictionaries/:language': () => ({
    json: {
      bandwidthList: { 512: '512 kbit/s', 1024: '1 Mbit/s', 2048: '2 Mbit/s', 4096: '4 Mbit/s' },
      fpsList: { 15: '15', 30: '30', 60: '60' },
      sizeList: { '640x360': '360p', '1280x720': '720p', '1920x1080': '1080p' },
    },
  }),
  'POST /api/v1/screencast': async (request) => {
    const { conference, pin } = await readFields(request);
    const { settings } = world.findConference(conference);
    if (settings.pin !== null && String(settings.pin) !== pin) throw new RouteRefusal(403, { message: 'Wrong PIN' });
    return ok({ number: String(randomInt(600_000, 1_000_000)), password: '', sessionId: 'practice' });
  },
});
