/*
 * Plays the server's info messages into a call and reads back which media steps and notices the
 * ports noted. The fake media state doesn't change when a step is noted, so a device stays as
 * muted as `startCall` made it, and the same command can be repeated within a test. Each `take`
 * empties the notes it returns, so the order of the looks matters.
 */
import { runInAction } from 'mobx';
import { expect, test } from 'vitest';

import { createRig, pass, pending } from '../../testing/createRig';

async function startCall({ isMuted = false, isAllowed = false } = {}) {
  const questions: ReturnType<typeof pending<void>>[] = [];
  // `push` returns the new length, so the first question gets index 0; the tests settle questions
  // by that order.
  const confirmEnable = () => questions[questions.push(pending()) - 1]!;
  const rig = createRig({
    ports: (port) => ({
      mediaNotifications: port('notice', { confirmEnable }),
      appSettings: {
        hasEnabledRemoteControlCamera: () => isAllowed,
        hasEnabledRemoteControlMicrophone: () => isAllowed,
      },
    }),
  });
  // One action, so both changes reach the reactions together.
  runInAction(() => Object.assign(rig.media, { isMutedAudio: isMuted, isMutedVideo: isMuted }));
  const call = await rig.call();
  // Drops what setting up the call has noted.
  rig.take('media');
  rig.take('notice');
  const command = (word: string, isForced = true) => {
    // `STOPMIC` goes out as kind `mic` with `x-webrtc-mic: ADMINSTOPMIC`, and `STARTMAINCAM` as
    // kind `maincam`.
    const kind = word.endsWith('MIC') ? 'mic' : 'maincam';
    rig.receiveInfo(kind, { [`x-webrtc-${kind}`]: `ADMIN${word}`, 'x-webrtc-sync': isForced ? '1' : '0' });
  };
  const countRefusals = () => call.infos.filter(({ contentType }) => contentType.endsWith('refusal')).length;
  return { ...rig, call, questions, command, countRefusals };
}

// Columns: command, forced, device off beforehand, media steps in order, notices. Remote control
// is allowed in all rows, so no row asks a question.
test.each([
  [
    'STOPMIC',
    true,
    false,
    'setServerControl muteAudioFromUser muteAudioByServerIfServerControl',
    ['showDisabled microphone'],
  ],
  ['STOPMIC', true, true, 'setServerControl muteAudioFromUser muteAudioByServerIfServerControl', []],
  ['STOPMAINCAM', true, true, 'setServerControl muteVideoFromUser muteVideoByServerIfServerControl', []],
  ['STOPMAINCAM', false, true, 'unsetServerControl muteVideoFromServer', ['showDisabled camera']],
  ['STARTMIC', false, true, 'unsetServerControl unmuteAudioFromServer', ['showEnabled microphone']],
  ['STARTMAINCAM', true, false, 'setServerControl', []],
  [
    'STARTMAINCAM',
    true,
    true,
    'setServerControl unmuteVideoFromClient unmuteVideoByServerIfServerControl',
    ['showEnabled camera'],
  ],
])('%s, forced %s, to a device that is off %s', async (word, isForced, isMuted, steps, notices) => {
  const { command, take } = await startCall({ isMuted, isAllowed: true });
  command(word, isForced);
  expect([take('media').join(' '), take('notice')]).toEqual([steps, notices]);
});

test('turning a device on asks first: a no reaches the server, and only the newest question counts', async () => {
  const { command, questions, take, countRefusals, call } = await startCall({ isMuted: true });
  command('STARTMIC');
  questions[0]!.reject(new Error('action canceled'));
  await pass();
  expect(countRefusals()).toBe(1);

  // Asked twice in a row: question 1 is aborted by the command that opens question 2, and its late
  // yes must change nothing.
  command('STARTMIC');
  command('STARTMIC');
  expect(questions[1]!.isAborted).toBe(true);
  questions[1]!.resolve();
  await pass();
  expect(take('media')).not.toContain('unmuteAudioFromClient');
  questions[2]!.resolve();
  await pass();
  expect(take('media')).toEqual(['useRealMic', 'unmuteAudioFromClient', 'unmuteAudioByServerIfServerControl']);

  // The call ends while question 3 is open: the yes must not unmute, and no second refusal may be
  // sent.
  command('STARTMAINCAM');
  call.endRemotely();
  questions[3]!.resolve();
  await pass();
  expect([questions[3]!.isAborted, take('media').includes('unmuteVideoFromClient'), countRefusals()]).toEqual([
    true,
    false,
    1,
  ]);
});

test('in an audio-only call the camera waits for the server, whose no blocks it', async () => {
  const { command, receiveInfo, call, take } = await startCall({ isMuted: true, isAllowed: true });
  receiveInfo('uselic', { 'x-webrtc-use-license': 'AUDIO' });
  // Makes the request for permission fail, as a no from the server.
  call.infoError = new Error('Error decline with 603');
  command('STARTMAINCAM');
  // Only the synchronous part has run; the answer arrives with `pass`.
  expect(take('media')).toEqual(['setServerControl', 'startRequestStatusPermission']);
  await pass();
  expect(take('media').slice(0, 3)).toEqual([
    'blockVideoByServer',
    'stopRequestStatusPermission',
    'unmuteVideoFromClient',
  ]);
  expect(take('notice')).toContain('showCameraPermissionDenied');
});

test('the waiting room lifts what the server has imposed, and takes no commands', async () => {
  const { command, enterRoom, take, call } = await startCall();
  enterRoom('purgatory', {});
  command('STOPMIC');
  expect(take('media')).toEqual([
    'unsetServerControl',
    'unmuteVideoFromServer',
    'unmuteAudioFromServer',
    'unblockVideoByServer',
  ]);
  // The user may have asked for the camera there, and been refused.
  call.endRemotely();
  // The notes were emptied above, so this is a second lift, at the call's end.
  expect(take('media')).toContain('unblockVideoByServer');
});
