/*
 * Runs the presentation manager against a conference with real peer connections and tracks, and
 * checks what is sent, which events are told and in which state it ends. The steps that ask the
 * server are plain functions that the tests answer, hold back or reject. That lets a stop, or the
 * end of the call, fall into the middle of a start.
 */
import { isCancelError } from '@pelora/async';
import { expect, onTestFinished, test, vi } from 'vitest';

import { describeSections, openConference, openMedia } from '../testing/conference';
import { hasCanceledStartPresentationError } from './presentationErrors';
import { PresentationManager } from './presentationManager';

async function createPresentation() {
  const media = await openMedia();
  const conference = await openConference();
  const connection = await conference.start(media);
  const manager = new PresentationManager({ callManager: conference.callManager, maxBitrate: 1_000_000 });
  const told: string[] = [];
  // `told` collects the names of the events in the order they are triggered, which is how the
  // tests check that order.
  for (const name of manager.events.names) manager.on(name, () => told.push(name));
  const screen = (await openMedia({ video: true })).getVideoTracks()[0]!;
  return { ...conference, connection, manager, screen, told };
}

const tell = () => vi.fn(async () => {});

test('a second picture is shown, changed and taken back', async () => {
  const { callManager, connection, manager, screen, told } = await createPresentation();
  expect(await manager.startPresentation(tell(), screen)).toBe(screen);
  expect(describeSections(connection)).toEqual(['audio sendrecv', 'video sendrecv', 'video sendonly']);
  expect([screen.contentHint, manager.stateMachine.activeVideoTrack]).toEqual(['detail', screen]);
  const sender = connection.getSenders()[2]!;
  expect(sender.getParameters().encodings[0]?.maxBitrate).toBe(1_000_000);
  await expect(manager.startPresentation(tell(), screen)).rejects.toThrow('Presentation is already started');

  const other = (await openMedia({ video: true })).getVideoTracks()[0]!;
  await manager.updatePresentation(tell(), other, { contentHint: 'none' });
  // The track is swapped on the sender that is there, so the count stays at 3. The hint is empty
  // because "none" leaves the new track untouched, where the default would have set "detail".
  expect([sender.track, other.contentHint, connection.getSenders().length]).toEqual([other, '', 3]);
  const afterStop = tell();
  expect(await manager.stopPresentation(afterStop)).toBe(other);
  expect([other.readyState, afterStop.mock.calls.length]).toEqual(['ended', 1]);
  expect(told).toEqual(['start', 'started', 'updating', 'updated', 'end', 'ended']);

  // The stop ended the track but kept the sender in the service's set, so this start finds it and
  // adds no fourth one.
  const third = (await openMedia({ video: true })).getVideoTracks()[0]!;
  await manager.startPresentation(tell(), third);
  expect([sender.track, connection.getSenders().length]).toEqual([third, 3]);
  await callManager.endCall();
  expect([manager.stateMachine.state, manager.isPresentationInProcess]).toEqual(['idle', false]);
});

test('changes are made one after another, and none after the stop', async () => {
  const { connection, manager, screen, told } = await createPresentation();
  await manager.startPresentation(tell(), screen);
  const [second, third, late] = [screen.clone(), screen.clone(), screen.clone()];
  const changes = [second, third].map((track) => manager.updatePresentation(tell(), track));
  // When the stop is called, neither change has run and `screen` is still the active track. The
  // stop reads the track again when its turn comes, and so gives back `third`.
  const stopped = manager.stopPresentation(tell());
  // This update waits for the same two changes as the stop, but the stop was queued first. When
  // the update's turn comes, the presentation is no longer active.
  await expect(manager.updatePresentation(tell(), late)).rejects.toThrow('Presentation has not started yet');
  await Promise.all(changes);
  expect(told.slice(2)).toEqual(['updating', 'updated', 'updating', 'updated', 'end', 'ended']);
  const shown = connection.getSenders()[2]!.track;
  expect([shown === third, (await stopped) === third, third.readyState]).toEqual([true, true, 'ended']);
});

test('a start that is given up while the server is asked shows nothing', async () => {
  const { connection, manager, screen, told } = await createPresentation();
  await expect(manager.updatePresentation(tell(), screen)).rejects.toThrow('Presentation has not started yet');
  let allow = () => {};
  const asked = (signal: AbortSignal) =>
    new Promise<void>((resolve, reject) => {
      allow = resolve;
      // Rejecting on the abort settles the start before the server has agreed, so `startConfirmed`
      // stays false and the stop has nothing to tell.
      signal.addEventListener('abort', () => reject(new Error('not asked')));
    });
  // The predicate in `catch` makes the outcome `true` only for a rejection of the right kind. A
  // start that went through would give its track instead.
  const outcome = manager.startPresentation(asked, screen).catch(hasCanceledStartPresentationError);
  const afterStop = tell();
  expect(await manager.stopPresentation(afterStop)).toBeUndefined();
  expect(await outcome).toBe(true);
  expect(afterStop).not.toHaveBeenCalled();

  // This server step ignores the signal and succeeds after the stop was called. The start is
  // confirmed first and only then finds itself aborted, so the stop that waited for it does tell
  // the server.
  const late = manager.startPresentation(() => new Promise((resolve) => (allow = resolve)), screen);
  const isCanceled = late.catch(hasCanceledStartPresentationError);
  const stopped = manager.stopPresentation(afterStop);
  allow();
  expect([await isCanceled, await stopped]).toEqual([true, undefined]);
  // The server has been asked, so it has to hear that nothing comes.
  expect(afterStop).toHaveBeenCalledTimes(1);
  // The `start` event comes after the server's answer and the check of the signal, so neither a
  // sender nor an event is left behind.
  expect([connection.getSenders().length, told]).toEqual([2, []]);
});

test('a start that the end of the call catches ends with it', async () => {
  const { callManager, connection, manager, screen } = await createPresentation();
  // As the browser leaves it when the connection is closed meanwhile.
  const setParameters = vi.spyOn(RTCRtpSender.prototype, 'setParameters');
  // The spy sits on the prototype that all senders share, so it has to go even when the test
  // fails.
  onTestFinished(() => setParameters.mockRestore());
  const bothAreSet = new Promise<void>((resolve) => {
    setParameters.mockImplementation(() => {
      if (setParameters.mock.calls.length === 2) resolve();
      // This promise never settles, so whoever waits for it can only be released from outside.
      return new Promise(() => {});
    });
  });
  const outcome = manager.startPresentation(tell(), screen).catch(hasCanceledStartPresentationError);
  const changed = callManager.replaceMediaStream(new MediaStream([screen.clone()]), {
    sendEncodings: [{ maxBitrate: 9000 }],
  });
  const isReleased = changed.catch(isCancelError);
  // Ending the call earlier could miss the moment when both changes hang.
  await bothAreSet;
  await callManager.endCall();
  // The end of the call resets the manager, which aborts the step that hangs and so rejects the
  // start as canceled.
  expect([connection.connectionState, await outcome, await isReleased]).toEqual(['closed', true, true]);
});

test('a presentation that the server did not hear of is taken back', async () => {
  const { callManager, connection, manager, screen, told } = await createPresentation();
  // Only the first renegotiation answers false, which the lifecycle turns into an error after it
  // has stopped the track.
  vi.spyOn(callManager, 'renegotiateMcuSession').mockResolvedValueOnce(false);
  const error = await manager.startPresentation(tell(), screen).catch((reason: unknown) => reason);
  // Without repeat options the limit is 1, so the first failure is already the last and arrives as
  // `lastResult`.
  expect(error).toMatchObject({
    message: 'call limit (1) is reached',
    lastResult: { name: 'PresentationReinviteError', cause: { message: 'Renegotiation was not sent' } },
  });
  expect([screen.readyState, told, manager.stateMachine.state]).toEqual(['ended', ['start', 'failed'], 'failed']);
  // The machine ignores CALL.ENDED in `failed`. It is the manager's reset that brings it back to
  // `idle`.
  await callManager.endCall();
  expect([connection.connectionState, manager.stateMachine.state]).toEqual(['closed', 'idle']);
  // The session is checked first, so the track that has ended isn't what this start fails on.
  await expect(manager.startPresentation(tell(), screen)).rejects.toThrow('No rtcSession established');
});
