/** A page that shows the participants of a practice room, and polls when it is told to. */
export type PolledRoom = ReturnType<typeof exposeRoom>;

export type RoomAccess = { host: string; conference: string; token: string };

const VISITOR = '2004';

const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** `show` draws the page, and gives what asks for one list and takes it in. */
export function exposeRoom(show: (access: RoomAccess) => () => Promise<void>) {
  const access: RoomAccess = { host: '', conference: '', token: '' };
  let poll = async () => {};
  let longestTask = 0;

  const ask = (method: string, path: string, body?: object) =>
    fetch(`https://${access.host}/api/v1/${path}`, {
      method,
      headers: { Authorization: `Bearer ${access.token}` },
      body: JSON.stringify(body),
    });

  const room = {
    async open(host: string, conference: string) {
      Object.assign(access, { host, conference });
      const answer = await ask('POST', 'auth/jwt', { username: 'anna', password: 'practice' });
      access.token = ((await answer.json()) as { token: string }).token;
      poll = show(access);
      await room.poll();
      new PerformanceObserver((tasks) => {
        longestTask = Math.max(longestTask, ...tasks.getEntries().map(({ duration }) => duration));
      }).observe({ type: 'longtask' });
    },
    async poll() {
      await poll();
      await painted();
    },
    async setVisitor(isThere: boolean) {
      const { conference } = access;
      const answer = await (isThere
        ? ask('POST', 'call', { conference, participants: [VISITOR] })
        : ask('DELETE', `participant/${conference}/${VISITOR}`));
      if (!answer.ok) throw new Error(`The server answered ${answer.status}`);
    },
    getLongestTask: () => longestTask,
  };
  Object.assign(globalThis, { room });
  return room;
}
