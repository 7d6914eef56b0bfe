import type { Routes } from '../routes';
import { now, ok } from './handlers';
import type { World } from './world';

/** Webcasts, each with a preview. Nothing is broadcast: what `hls` points at doesn't exist. */
export const createStreamRoutes = (world: World): Routes => ({
  'GET /api/v1/streams': world.asUser(() => {
    const live = [...world.conferences.values()].filter(({ state }) => state.webcast);
    const streams = live.map(({ number, plan }) => ({
      description: plan.description,
      preview: `${world.server.url}/api/v1/streams/${number}/preview`,
      number,
      online: plan.active,
      hls: { src: `${world.server.url}/streams/${number}/index.m3u8` },
      time: now(),
      duration: 0,
    }));
    return ok({ streams });
  }),
  'GET /api/v1/streams/:conference/preview': world.asUser(({ params }) => {
    const { number } = world.findConference(params.conference);
    const picture = `<rect width="320" height="180" fill="#00897b"/><text x="24" y="98" fill="#fff">${number}</text>`;
    return {
      headers: { 'Content-Type': 'image/svg+xml' },
      body: `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="180">${picture}</svg>`,
    };
  }),
});
