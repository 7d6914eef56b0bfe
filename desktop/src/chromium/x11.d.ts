// The part of the package that the client uses.
declare module 'x11' {
  // A failed request arrives in the first argument, so test that for null and undefined alike
  // before using the result.
  type Answer<Result> = (error: Error | null | undefined, result: Result) => unknown;

  // One shape serves all events, so whatever only some of them carry is optional: look at `name`
  // before relying on `width` or `data`.
  export interface XEvent {
    name?: string;
    wid: number;
    atom?: number;
    message_type?: number;
    data?: number[];
    overrideRedirect?: boolean;
    width?: number;
  }

  export interface XClient {
    atoms: Record<string, number>;
    on(event: 'event', listener: (event: XEvent) => void): void;
    on(event: 'error', listener: (error: Error) => void): void;
    InternAtom(onlyIfExists: boolean, name: string, answer: Answer<number>): void;
    /**
     * As in the X protocol, `offset` and `length` count units of four bytes: a `length` of 256
     * asks for at most 1024 bytes.
     */
    GetProperty(
      remove: number,
      window: number,
      name: number,
      type: number,
      offset: number,
      length: number,
      answer: Answer<{ data: Buffer }>,
    ): void;
    /**
     * `units` is the size of one element in bits: 8, 16 or 32.
     */
    ChangeProperty(mode: number, window: number, name: number, type: number, units: number, data: Buffer): void;
    DeleteProperty(window: number, name: number): void;
    /**
     * An event mask replaces the one this client had on that window, so a further interest must be
     * combined with the earlier ones.
     */
    ChangeWindowAttributes(window: number, values: { eventMask?: number; overrideRedirect?: 0 | 1 }): void;
    QueryTree(window: number, answer: Answer<{ children: number[] }>): void;
    GetWindowAttributes(window: number, answer: Answer<{ mapState: number }>): void;
    ConfigureWindow(window: number, values: { x?: number; y?: number; width?: number; height?: number }): void;
    MapWindow(window: number): void;
    UnmapWindow(window: number): void;
    SendEvent(window: number, propagate: number, eventMask: number, event: Record<string, unknown>): void;
    require(
      extension: 'xinerama',
      answer: Answer<{
        QueryScreens(answer: Answer<{ x: number; y: number; width: number; height: number }[]>): void;
      }>,
    ): void;
    terminate(): void;
  }

  export interface XDisplay {
    client: XClient;
    screen: { root: number; pixel_width: number; pixel_height: number }[];
  }

  const x11: {
    eventMask: Record<'StructureNotify' | 'SubstructureNotify' | 'SubstructureRedirect' | 'PropertyChange', number>;
    createClient(
      options: { display?: string; shm: boolean; disableBigRequests: boolean },
      answer: Answer<XDisplay>,
    ): XClient;
  };
  export default x11;
}
