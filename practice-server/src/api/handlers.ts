/*
 * Holds what the route files share: the answer envelope, the reading of bodies and forms, the
 * conversion of loose input and the two kinds of refusal. `asModerator` ties these together: it
 * takes the signed-in number, reads the body, finds the conference, checks the right and only then
 * lets the handler act.
 */
import { findScenario } from '../rooms/scenarios';
import { type RouteAnswer, type RouteHandler, RouteRefusal, type RouteRequest } from '../routes';
import type { Conference } from './conference';
import type { World } from './world';

export type Body = Readonly<Record<string, unknown>>;

/** The server's envelope. */
export const ok = (data: unknown): RouteAnswer => ({ json: { status: 'success', data } });

export async function readBody(request: RouteRequest): Promise<Body> {
  // An empty body counts as an empty object, since parsing it as JSON would fail.
  return (await request.body()).length ? ((await request.json()) as Body) : {};
}

/** The text fields of a form. */
export async function readFields(request: RouteRequest): Promise<Readonly<Record<string, string | undefined>>> {
  // File parts are dropped. If a field comes twice, the later one wins in `fromEntries`.
  const texts = [...(await request.form())].filter(([, value]) => typeof value === 'string');
  return Object.fromEntries(texts) as Record<string, string>;
}

/** Numbers and names come as text or as a number. */
export const toText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

/**
 * Anything but a list becomes an empty one. Numbers turn into text, so 2004 matches the key '2004'
 * in the maps.
 */
export const toNumbers = (list: unknown): string[] => (Array.isArray(list) ? list.map(String) : []);

export const now = () => Math.floor(Date.now() / 1000);

/**
 * Throws only in a room whose scenario refuses; elsewhere the caller simply goes on. It must
 * therefore be called before the change that it guards.
 */
export function refuseWhereDue({ number }: Conference, status: number, message: string): void {
  if (findScenario(number)?.isRefusing) throw new RouteRefusal(status, { message });
}

type Act = (conference: Conference, given: { body: Body; params: RouteRequest['params'] }) => ReturnType<RouteHandler>;

/** For the moderators of a conference, which the path or the body names. */
export function asModerator(world: World, act: Act): RouteHandler {
  return world.asUser(async (request, number) => {
    const body = await readBody(request);
    const { params } = request;
    // The path goes before the body. Handlers get the parsed body along with the conference, so
    // they need not read the request again.
    const conference = world.findConference(params.conference ?? body.conference);
    if (!conference.isModerator(number)) throw new RouteRefusal(403, { message: 'Access denied' });
    return act(conference, { body, params });
  });
}
