type Request<Result> = { promise: Promise<Result>; abort?(): void };

export type SingleFlightRunner<Arguments, Result> = { run(args: Arguments): Promise<Result>; stop(): void };

/** Keeps at most one request under way: a new run aborts the one before, so a slow answer never overtakes the next. */
export function createSingleFlightRunner<Result, Arguments = void>(
  startRequest: (args: Arguments) => Request<Result>,
): SingleFlightRunner<Arguments, Result> {
  let running: Request<Result> | undefined;

  const stop = () => {
    const request = running;
    running = undefined;
    request?.abort?.();
  };
  const run = async (args: Arguments) => {
    stop();
    const request = startRequest(args);
    running = request;
    try {
      return await request.promise;
    } finally {
      if (running === request) running = undefined;
    }
  };
  return { run, stop };
}
