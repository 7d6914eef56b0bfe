/*
 * Checks in a real browser page that call settings change what a call does, not just what is
 * stored. Each test starts a page against a practice server, sets the settings through commands,
 * has calls placed or content shared, and then looks at the outcome: media playback, messages sent
 * to the shell, routes or the DOM. Effects arrive asynchronously, so most checks poll.
 */
import { createCamera } from '@pelora/practice-server/visitor';
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { routes } from '../navigation';
import { actAs, hangUp, placeCall, shownMessages, startCallPage } from '../testing';

/**
 * In milliseconds, far above the one second that polling allows by default, since calls and media
 * take time to set up.
 */
const PATIENCE = { timeout: 30_000 };

test('a call rings only while the ringtone is on, and an automatic answer goes to full screen unmuted if told so', async () => {
  const { root, server, shell } = await startCallPage();
  const settings = root.appSettingsCommands;
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
  onTestFinished(() => play.mockRestore());
  // Searches the recorded `play` calls for a looping element with a source, which sets the
  // ringtone apart from other media. The record is never emptied, so the check for silence has to
  // come before the one for ringing.
  const hasRung = () => (play.mock.contexts as HTMLMediaElement[]).some(({ loop, src }) => loop && src !== '');
  await settings.setIsPlayRingtoneOnIncomingCall(false);
  await settings.setIsAutoMute(false);
  await settings.setIsAutoFullscreenMode(true);

  const anna = await (await actAs(server, 'anna')).register('Anna Berg');
  // Not awaited here, because the call still has to be answered; it is awaited together with the
  // answer below.
  const calling = anna.call('1002', createCamera('red', 440));
  await when(() => root.userConnectionStateStore.state.hasIncomingAvailable());
  expect(hasRung()).toBe(false);
  // The call is already coming in, so this also shows that the switch works on a call that is
  // under way.
  await settings.setIsPlayRingtoneOnIncomingCall(true);
  await expect.poll(hasRung, PATIENCE).toBe(true);

  await settings.setIsAutoAnswer(true);
  await Promise.all([root.answerAndMaybeMuteMicrophone(), calling]);
  await expect.poll(() => shell.sent('activateFullscreenMode'), PATIENCE).toHaveLength(1);
  expect(root.mediaDevicesStore.state.systemDevices.getUserMediaSettings().isMutedAudio).toBe(false);
});

test('in a call the chat opens, the window stays on top and the microphone is asked about, as the switches say', async () => {
  const { root, server, shell, show } = await startCallPage({ shellApi: { isAvailableAlwaysOnTopInCall: true } });
  const settings = root.appSettingsCommands;
  // The argument of the latest message, so it tells the window's present state and not whether it
  // was ever on top.
  const isOnTop = () => shell.sent('sendSetAlwaysOnTop').at(-1)?.[0];
  await settings.setIsAutoOpenChat(true);
  await settings.setIsAlwaysOnTopInCall(true);
  await settings.setIsEnabledRemoteControlMicrophone(false);
  show();
  await placeCall(root, '3001');
  await expect.poll(() => root.navigationStore.getRouteById(routes.USER_CHAT_ROUTE.id)?.active, PATIENCE).toBe(true);
  expect(isOnTop()).toBe(true);

  const panel = page.getByRole('complementary');
  root.navigationStore.activateRoute(routes.SETTINGS_USER_ROUTE.id);
  await expect.element(panel.getByRole('button', { name: /^Display name/ }), PATIENCE).toBeDisabled();
  root.navigation.toSettingsAdditionalCallSettings();
  await expect.element(panel.getByText('Ringtone on call')).toBeVisible();
  // The hardware settings are left out during a call. The row awaited just before proves that the
  // screen has been drawn, so their absence means something.
  expect(panel.getByText(/hardware notification|Serial ports/).query()).toBeNull();

  const anna = await actAs(server, 'anna');
  const isMuted = () => root.mediaDevicesStore.state.systemDevices.getUserMediaSettings().isMutedAudio;
  const him = { conference: '3001', participants: ['1002'] };
  await anna.ask('POST', 'v1/disable_mic', him);
  // The remote mute has to arrive first; otherwise the check after the enable request could pass
  // or fail on an old state.
  await when(isMuted);
  await anna.ask('POST', 'v1/enable_mic', him);
  // With remote control of the microphone switched off, the request to enable it leads to a
  // question, and the microphone stays muted until that is answered.
  await expect.poll(() => shownMessages(root), PATIENCE).toContainEqual(expect.stringMatching(/^confirmStartMic/));
  expect(isMuted()).toBe(true);

  await hangUp(root);
  expect(isOnTop()).toBe(false);
});

test('picture-in-picture follows its mode, and shared content takes the full position', async () => {
  const { root, server, shell, show } = await startCallPage();
  const settings = root.appSettingsCommands;
  // Undefined both before any message and when the latest one carries no target, so the same check
  // covers "not yet" and "no longer".
  const getFloating = () => shell.sent('sendAutoPictureInPictureTarget').at(-1)?.[0]?.testId;
  show();
  await placeCall(root, '3001');
  await expect.element(page.getByTestId('remoteMediaStream'), PATIENCE).toBeInTheDocument();
  expect(getFloating()).toBeUndefined();
  await settings.setPictureInPictureMode('always');
  await expect.poll(getFloating).toBe('remoteMediaStream');
  await settings.setPictureInPictureMode('never');
  await expect.poll(getFloating).toBeUndefined();

  const anna = await (await actAs(server, 'anna')).register('Anna Berg');
  await anna.call('3001', createCamera('red', 440));
  await server.command('present/1001', { isOn: true });
  // Reads the class of the positioned box around the shared content. It is undefined until the
  // stream is in the page, and polling goes on until it matches.
  const getPlace = () => page.getByTestId('remoteContentMediaStream').query()?.closest('.video-positioning')?.className;
  await expect.poll(getPlace, PATIENCE).toMatch(/primary/);
  await settings.setIsMoveContentVideoToFullPosition(true);
  await expect.poll(getPlace).toMatch(/full/);
});
