/*
 * What a server or a moderator does to a participant is checked by what that participant then sees
 * and hears. `meetIn` brings real clients into a conference, `actAs` sends a moderator's requests,
 * and `command` makes the practice server act by itself. Each step starts from the state that the
 * one before has left, so their order matters.
 */
import { test } from 'vitest';

import { actAs, command, meetIn } from './src';

test('ben is muted, made a spectator, left with sound alone and removed, and sees each of it', async () => {
  const { server, ben } = await meetIn('3001', 'ben');
  const anna = await actAs(server, 'anna');
  const him = { conference: '3001', participants: ['1002'] };
  const setSpectator = (makeSpectators: boolean) =>
    anna('PATCH', 'v2/spectators/3001', { channels: ['1002'], makeSpectators });

  await anna('POST', 'v1/disable_mic', him);
  await ben.button(/to unmute audio/).waitFor();

  await setSpectator(true);
  await ben.reads('You are connected as a spectator');
  // A spectator has neither control, so the buttons must vanish while the received picture goes
  // on.
  await ben.button(/camera|unmute audio/).waitFor({ state: 'detached' });
  await ben.button(/^Quality settings/).waitFor();
  await ben.seesMovingPicture();
  await setSpectator(false);
  await ben.button(/camera/).waitFor();
  await ben.seesMovingPicture();

  await command(server, 'info/1002', { kind: 'uselic', headers: { 'x-webrtc-use-license': 'AUDIO' } });
  // The button's hint gives the reason why the camera can't be used, so it has to be hovered
  // first.
  await ben.button('Turn on camera').hover();
  await ben.reads('Audio license is being used');
  await ben.hears();

  await anna('POST', 'v1/disconnect', him);
  await ben.reads('You were disconnected by the moderator');
  await ben.isInNoCall();
  await ben.hasOpen();
});

test("ben sees clara's presentation as a second picture; she interprets, and hangs up from her own band", async () => {
  const { server, ben, clara } = await meetIn('3001', 'ben', 'clara');
  await command(server, 'present/1003', { isOn: true });
  await ben.seesMovingPicture('remoteContentMediaStream');
  await command(server, 'present/1003', { isOn: false });
  await ben.page.getByTestId('remoteContentMediaStream').waitFor({ state: 'detached' });
  await ben.seesMovingPicture();

  // Her layout offers "PRIVATE" but no full screen button, and hanging up must work from there.
  await clara.button('PRIVATE').waitFor();
  await clara.button('Full Screen').waitFor({ state: 'detached' });
  await clara.hangsUp();
});
