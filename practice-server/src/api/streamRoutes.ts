/*
 * Serves webcasts over HTTP: a list of the live ones, a drawn preview, a viewer's report, and the
 * HLS playlists and segments. The list and the stream files go through findBroadcast, which
 * refuses a conference that is not webcast and keeps one Broadcast per conference number. What a
 * Broadcast returns passes through toFile, which makes it an uncached answer or a 404.
 */
import { Broadcast } from '../broadcast/Broadcast';
import { type RouteAnswer, RouteRefusal, type Routes } from '../routes';
import { ok, readBody } from './handlers';
import { UNPLAYABLE_WEBCAST, type World } from './world';

const PLAYLIST = 'application/vnd.apple.mpegurl';

function toFile(type: string, body: RouteAnswer['body']): RouteAnswer {
  // The playlist and segment lookups are passed in unchecked, so an unknown quality or segment
  // that yields undefined ends here as a 404.
  if (body === undefined) throw new RouteRefusal(404, { message: 'The stream has no such file' });
  return { headers: { 'Content-Type': type, 'Cache-Control': 'no-store' }, body };
}

/** Webcasts, their previews and their viewers. The picture itself needs no token. */
export function createStreamRoutes(world: World): Routes {
  // Filtered afresh on each call, because a conference can be added or change its webcast state
  // while the server runs.
  const listLive = () => [...world.conferences.values()].filter(({ state }) => state.webcast);
  const broadcasts = new Map<string, Broadcast>();

  // The Broadcast is made at the first request and reused afterwards. A new one per request would
  // lose the start that the list reports. The codec counts at that moment only, as a kept
  // Broadcast is returned unchanged.
  function findBroadcast(conference: string | undefined): Broadcast {
    const { number, plan, state } = world.findConference(conference);
    if (!state.webcast) throw new RouteRefusal(404, { message: 'This conference is not broadcast' });
    const codec = number === UNPLAYABLE_WEBCAST ? 'avc1.nonsense' : undefined;
    const broadcast = broadcasts.get(number) ?? new Broadcast(plan.description, codec);
    broadcasts.set(number, broadcast);
    return broadcast;
  }

  return {
    'GET /api/v1/streams': world.asUser(() => {
      const streams = listLive().map(({ number, plan, viewerCount }) => {
        // Listing a webcast also creates its Broadcast if nobody has asked for it yet. Its start
        // is in milliseconds, while time and duration go out in whole seconds.
        const { start } = findBroadcast(number);
        return {
          description: plan.description,
          preview: `${world.server.url}/api/v1/streams/${number}/preview`,
          number,
          online: viewerCount,
          hls: { src: `${world.server.url}/streams/${number}/index.m3u8` },
          time: Math.floor(start / 1000),
          duration: Math.floor((Date.now() - start) / 1000),
        };
      });
      return ok({ streams });
    }),
    'GET /api/v1/streams/:conference/preview': world.asUser(({ params }) => {
      const { number } = world.findConference(params.conference);
      const label = `<text x="160" y="108" text-anchor="middle" font-family="sans-serif" font-size="48" fill="#fff">${number}</text>`;
      const picture = `<rect width="320" height="180" fill="#00897b"/>${label}`;
      return toFile(
        'image/svg+xml',
        `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="180">${picture}</svg>`,
      );
    }),
    'POST /api/v1/webcast_status': world.asAccount(async (request, { number, name }) => {
      world.findConference((await readBody(request)).conference).watch(number, name);
    }),

    'GET /streams/:conference/index.m3u8': ({ params }) =>
      toFile(PLAYLIST, findBroadcast(params.conference).listQualities()),
    'GET /streams/:conference/:height/index.m3u8': ({ params }) =>
      toFile(PLAYLIST, findBroadcast(params.conference).listSegments(Number(params.height))),
    'GET /streams/:conference/:height/:segment': ({ params: { conference, height, segment = '' } }) =>
      toFile('video/mp2t', findBroadcast(conference).findSegment(Number(height), Number.parseInt(segment, 10))),
  };
}
