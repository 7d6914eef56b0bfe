/*
 * Assembles the connection store with fakes at its edges: a played connector, ports that note
 * their calls, and a media state that the test can change. Commands go in through `start`,
 * `connect` and `call`, server events through `enterRoom` and `ring`, and `take` reads the notes.
 * Timers stand still until `pass` moves them, so a test passes time before it looks at what a
 * command has led to.
 */
import { observable } from 'mobx';
import { onTestFinished, vi } from 'vitest';

import type { AbortableRequest } from '@pelora/async';
import type { ExecutableAction } from '@pelora/framework';
import * as Telvon from '@pelora/telvon';
import { deferred } from '@pelora/utils';
import { createConnector, FakeServerCall, FakeStream, FakeTrack, stubMediaStream } from '@pelora/voxlane/testing';

import type { ConnectRequestParameters } from '../contracts';
import { createConnectionState } from '../createConnectionState';
import { toUnabortable } from '../failures';
import type { ConnectionStateCoreApi, ConnectionStateServerApi, UserMediaPort } from '../ports';

/**
 * Even 0 ms lets settled promises run their continuations. Needs the fake timers that `createRig`
 * installs.
 */
export const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
export const answered = <Result>(result: Result) => toUnabortable(Promise.resolve(result));
/**
 * Rejected at once, so make it where it is consumed, or it counts as unhandled.
 */
export const refused = (reason: unknown) => toUnabortable<never>(Promise.reject(reason));

/** A request that the test settles, and that notes its abort. */
export function pending<Result = void>() {
  // `abort` leaves the promise open, so a test can still settle an aborted request and see that
  // nothing follows.
  const request = { ...deferred<Result>(), isAborted: false, abort: () => void (request.isAborted = true) };
  return request satisfies AbortableRequest<Result>;
}

/** Makes a port whose other members do nothing but note that they were called. */
type MakePort = <Port>(name: string, members?: Partial<NoInfer<Port>>) => Port;

type RigOptions = {
  /**
   * A port returned here replaces the rig's whole port of that key; members aren't merged.
   */
  ports?: (port: MakePort) => Partial<ConnectionStateCoreApi>;
  serverApi?: Partial<ConnectionStateServerApi>;
  parameters?: Partial<ConnectRequestParameters>;
  isSession?: boolean;
};

/** A real connection store over a real connector with played calls, under fake timers. */
export function createRig({ ports, serverApi, parameters, isSession }: RigOptions = {}) {
  // Comes first, so that timers set while the store is built are fake too.
  vi.useFakeTimers();
  stubMediaStream();
  // Asked about the participant of a broken call, the server knows of none.
  vi.stubGlobal('fetch', async () => new Response(null, { status: 401 }));

  const notes: string[] = [];
  const port: MakePort = (name, members = {}) => {
    // A call of `showDisabled('microphone')` on `notice` becomes `notice.showDisabled microphone`.
    // Functions are left out, and `undefined` needs the fallback because `JSON.stringify` returns
    // no string for it.
    const describe = (value: unknown) => (typeof value === 'string' ? value : (JSON.stringify(value) ?? 'undefined'));
    const note =
      (member: string) =>
      (...values: unknown[]) =>
        void notes.push(
          [`${name}.${member}`, ...values.filter((value) => typeof value !== 'function').map(describe)].join(' '),
        );
    return new Proxy(members, {
      // Tests for presence, not value: a member given as `undefined`, such as
      // `createLdapForbiddenError`, stays undefined instead of becoming a noting function.
      get: (own, member: string) => (member in own ? Reflect.get(own, member) : note(member)),
    }) as never;
  };

  // Observable, so that changing a field sets off the reactions that read it through
  // `getMediaState`.
  const media = observable({ isFakeMic: false, isMutedAudio: false, isMutedVideo: false });
  // Replace `opening` with an unsettled promise to keep a requested track waiting.
  const camera = { isHeld: false, opening: Promise.resolve(), tracks: [] as MediaStreamTrack[] };
  const userMedia = port<UserMediaPort>('media', {
    getMediaState: () => ({ ...media }),
    mediaStreamForCallRequester: {
      async request() {
        // Held from the request on, before the track exists.
        camera.isHeld = true;
        await camera.opening;
        camera.tracks.push(createTrack('video'));
        return createStream(camera.tracks.at(-1)!);
      },
      cancelRequest({ onFinally } = {}) {
        camera.isHeld = false;
        onFinally?.();
      },
    },
  });

  // Filled when the store creates its connector, which must happen before the rig is returned.
  let played!: ReturnType<typeof createConnector>;
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const {
    state,
    executableActions: commands,
    ...connection
  } = createConnectionState({
    options: { appName: 'Test', appVersion: '1', shouldDisconnectAfterCall: isSession },
    configuration: {
      getConnectionParameters: () => ({ displayName: 'Ann', sipServerUrl: 'server.test', ...parameters }),
      hasReadyForConnection: () => true,
    },
    dependencies: {
      serverApi: port('server', {
        requestSipServerIp: () => answered({ ip: '10.0.0.1', iceServers: [] }),
        hasAuthenticationError: () => false,
        hasUnauthorizedError: () => false,
        hasForbiddenError: () => false,
        createLdapForbiddenError: undefined,
        ...serverApi,
      }),
      coreApi: {
        Telvon,
        createSipConnector: (_, options) => (played = createConnector(options)).connector,
        getCallContext: () => ({}),
        userMedia,
        appSettings: { hasEnabledRemoteControlCamera: () => false, hasEnabledRemoteControlMicrophone: () => false },
        audioProcessor: port('mix'),
        mediaNotifications: port('notice'),
        connectionErrors: port('error'),
        groupCallPort: port('group'),
        ...ports?.(port),
      },
    },
  });
  const destroy = () => connection.destroy();
  onTestFinished(destroy);

  /** Executes a command; `outcome` says what has become of it so far. */
  function start<Parameters, Result>(command: ExecutableAction<Parameters, Result>, values: Parameters) {
    // The same object is updated later; read `outcome` after a `pass`.
    const run: { outcome: string; value?: unknown } = { outcome: 'pending' };
    const end = (outcome: string) => (value?: unknown) => void Object.assign(run, { outcome, value });
    command.execute(values, {
      onSuccess: end('succeeded'),
      onError: end('failed'),
      onCanceled: end('canceled'),
      onValidationError: end('refused'),
    });
    return run;
  }
  const lastCall = () => played.userAgent.calls.at(-1)!;
  // Passing `headers` replaces the default token: with `{}` the message carries none.
  const enterRoom = (room = '700', headers: Record<string, string> = { 'x-bearer-token': 'T' }) =>
    played.receiveInfo('roomname', { 'x-webrtc-enter-room': room, 'x-webrtc-participant-name': 'Ann', ...headers });

  return {
    ...played,
    state,
    commands,
    destroy,
    media,
    camera,
    userMedia,
    start,
    lastCall,
    enterRoom,
    /** What the ports of that name were told since the last look, without the name. */
    take(name: string) {
      const taken = notes.filter((note) => note.startsWith(`${name}.`));
      // Edits the list in place, since the ports write to this very array.
      notes.splice(0, Infinity, ...notes.filter((note) => !taken.includes(note)));
      // For `media` the cut is 6 characters, name and dot, so `media.useRealMic` gives
      // `useRealMic`.
      return taken.map((note) => note.slice(name.length + 1));
    },
    async connect() {
      commands.startAutoConnect.execute();
      await pass();
    },
    /** Calls, connecting first where need be, until the call is up in its room. */
    async call(room = '700', headers?: Record<string, string>) {
      await pass(300);
      // The number dialled is fixed; `room` only names the room that the server reports
      // afterwards.
      (state.hasConnected() ? commands.callToServer : commands.connectAndCallToServer).execute({ conference: '700' });
      await pass();
      lastCall().confirm();
      await pass();
      enterRoom(room, headers);
      await pass();
      return lastCall();
    },
    // The call is returned unanswered; the test decides what becomes of it.
    ring(number = '700', name = 'Ann_B') {
      const call = Object.assign(new FakeServerCall(), {
        remote_identity: { display_name: name, uri: { user: number, host: 'server.test' } },
      });
      const event = { originator: 'remote', session: call.asSession(), request: undefined as never } as const;
      played.connector.connectionManager.events.trigger('newRTCSession', event);
      return call;
    },
  };
}

export const createTrack = (kind: 'audio' | 'video') => new FakeTrack({ kind }).asTrack();
export const createStream = (...tracks: MediaStreamTrack[]) => new FakeStream(tracks as never).asStream();
