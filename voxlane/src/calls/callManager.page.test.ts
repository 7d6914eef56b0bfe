/*
 * Takes one call from its start through a room and two media changes to its hang-up, and checks
 * the connection's sections, senders and state on the way.
 */
import { expect, test, vi } from 'vitest';

import { describeSections, openConference, openMedia } from '../testing/conference';

test('a call enters its room, changes its media and ends', async () => {
  const media = await openMedia();
  const { callManager, calls, sendInfo, start } = await openConference({ media });
  const connection = await start(media);
  expect(describeSections(connection)).toEqual(['audio sendrecv', 'video sendrecv']);
  await sendInfo('roomname', 'x-webrtc-enter-room: 7', 'x-webrtc-participant-name: Ann', 'x-bearer-token: T');
  // The name is sent as `Ann` and expected as `ann`: the state holds it in lower case.
  expect(callManager.stateMachine.inRoomContext).toMatchObject({ room: '7', participantName: 'ann', token: 'T' });
  expect(callManager.getMainRemoteStream()?.getTracks()).toHaveLength(2);

  const reinvite = vi.fn();
  calls[0]!.on('reinvite', reinvite);
  const [microphone, camera] = [media.getAudioTracks()[0]!, (await openMedia({ video: true })).getVideoTracks()[0]!];
  // Both kinds already have a sending section, so the new tracks and the bitrate limit must take
  // effect without a re-INVITE.
  await callManager.replaceMediaStream(new MediaStream([microphone, camera]), {
    sendEncodings: [{ maxBitrate: 90_000 }],
  });
  const [audio, video] = connection.getSenders();
  expect([audio?.track, video?.track]).toEqual([microphone, camera]);
  expect(video?.getParameters().encodings[0]?.maxBitrate).toBe(90_000);
  expect(reinvite).not.toHaveBeenCalled();

  // Leaving out the camera changes the direction of the video section, which the server has to
  // learn through one re-INVITE.
  await callManager.replaceMediaStream(new MediaStream([microphone]));
  expect(reinvite).toHaveBeenCalledTimes(1);
  expect(describeSections(connection)).toEqual(['audio sendrecv', 'video recvonly']);

  // Subscribed before the hang-up, so that the event can't be missed.
  const ended = new Promise((resolve) => calls[0]!.on('ended', resolve));
  await callManager.endCall();
  await ended;
  expect([connection.connectionState, callManager.stateMachine.state]).toEqual(['closed', 'call:idle']);
});
