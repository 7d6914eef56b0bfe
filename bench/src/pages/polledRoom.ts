import { createModerator, type RoomAccess } from './moderator';

/** A page that shows the participants of a practice room, and polls when it is told to. */
export type PolledRoom = ReturnType<typeof exposeRoom>;

const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** `show` draws the page, and gives what asks for one list and takes it in. */
export function exposeRoom(show: (access: RoomAccess) => () => Promise<void>) {
  const { access, signIn, setVisitor } = createModerator();
  let poll = async () => {};
  let longestTask = 0;

  const room = {
    async open(host: string, conference: string) {
      await signIn(host, conference);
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
    setVisitor,
    getLongestTask: () => longestTask,
  };
  Object.assign(globalThis, { room });
  return room;
}
