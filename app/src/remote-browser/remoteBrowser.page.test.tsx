/*
 * Drives the remote browser in a real page, from adding a participant to hanging up. The remote
 * page is just a picture in a video here, so helpers read its pixels to prove that clicks and keys
 * arrived. The long test is one chain in which each stage starts from the state the last one left,
 * so the order matters. The short test shows that a user who does not moderate gets none of the
 * controls.
 */
import { createAbortableRequest } from '@pelora/async';
import { when } from 'mobx';
import { applyPatch } from 'mobx-state-tree';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';

import { createRemoteBrowserController } from '../connection';
import { openRemoteBrowser } from '../shared';
import { actAs, type CallPage, findAccessibilityFaults, hangUp, placeCall, startCallPage } from '../testing';

const SURFO = 'v2/conferences/3002/surfo';
type Root = CallPage['root'];
type Account = Awaited<ReturnType<typeof actAs>>;
type Sessions = { sessions: { sessionId: string }[] };

const button = (name: string, within: Pick<Locator, 'getByRole'> = page) =>
  within.getByRole('button', { name, exact: true });
const dialog = page.getByRole('dialog');
const panel = page.getByRole('complementary');
const toolbarButton = () => document.querySelector<HTMLElement>('.moderator-toolbar [title="Remote browser"]');
const forwarding = dialog.getByRole('checkbox');
/**
 * The last video in document order counts as the top one. Before any is drawn this is undefined
 * despite the type, which is why seesPicture reads it with a question mark.
 */
const topVideo = () => [...document.querySelectorAll<HTMLVideoElement>('[role="dialog"] video')].at(-1)!;

/**
 * A patch can change the protected model from outside, where a plain assignment would be refused.
 */
const setPreview = ({ appState }: Root, value: boolean) =>
  applyPatch(appState.componentsManager, { op: 'replace', path: '/isPreviewVersion', value });

/**
 * Waits until Surfo is enabled before the page is shown, and clears the notifications that placing
 * the call may have left, so later text lookups meet new ones only.
 */
async function enterReview(root: Root, show: () => void) {
  await placeCall(root, '3002');
  await when(() => root.userConferenceStore.hasEnabledSurfo());
  await root.application.commands.notifications.removeAll();
  show();
}

/** The colours of a part of the picture, four numbers a point. */
function readPicture(left: number, top: number, width = 1, height = 1) {
  // Copies the wanted rectangle at the video's own resolution, so coordinates are those of the
  // remote picture at whatever size it is shown.
  const context = new OffscreenCanvas(width, height).getContext('2d')!;
  context.drawImage(topVideo(), left, top, width, height, 0, 0, width, height);
  return context.getImageData(0, 0, width, height).data;
}
/**
 * A mark is strong in red and weak in blue. A point of (200, 90, 40) counts; white does not,
 * because its blue is 255.
 */
const hasMark = (x: number, y: number) => readPicture(x, y)[0]! > 180 && readPicture(x, y)[2]! < 120;
/**
 * Of the four numbers for a point the first is red, so indexes 0, 4, 8 and so on are looked at.
 * One bright red value in the area is enough.
 */
const hasTypedText = () => readPicture(64, 260, 200, 36).some((value, at) => at % 4 === 0 && value > 180);
const seesPicture = () => expect.poll(() => topVideo()?.videoWidth).toBe(1280);

/** Clicks on this point of the remote picture, wherever that is drawn, and waits for the mark there. */
async function aimAt(x: number, y: number) {
  await seesPicture();
  const { clientWidth: width, clientHeight: height } = topVideo();
  // The picture keeps its proportions inside the element, so the smaller ratio applies and the
  // offset is measured from the centre. In an element of 640 by 480 the scale is min(0.5, 0.67) =
  // 0.5, and the point (900, 500) lies at x = 320 + 260 * 0.5 = 450 and y = 240 + 140 * 0.5 = 310.
  const scale = Math.min(width / 1280, height / 720);
  // Without this check, a mark left from before would let the poll below pass even if the click
  // had no effect.
  expect(hasMark(x, y)).toBe(false);
  const position = { x: width / 2 + (x - 640) * scale, y: height / 2 + (y - 360) * scale };
  await userEvent.click(topVideo(), { position });
  await expect.poll(() => hasMark(x, y)).toBe(true);
}

/**
 * Connects a second controller to the first listed session under another account, which pushes out
 * the dialog's own connection. The replaced promise is returned inside an object, because an async
 * function that returned it directly would wait for it.
 */
async function takeOver({ ask }: Account) {
  const [session] = (await ask<Sessions>('GET', `${SURFO}/sessions`)).sessions;
  const controller = createRemoteBrowserController({
    getIceServers: () => createAbortableRequest(() => ask('GET', `${SURFO}/config/ice-servers`)),
    connect: (offer) =>
      createAbortableRequest(() => ask('POST', `${SURFO}/sessions/${session!.sessionId}/connect`, offer)),
  });
  // Registered before connecting, so the peer is released even if a later step fails.
  onTestFinished(() => controller.disconnect());
  await controller.connect().promise;
  return { replaced: new Promise<void>((resolve) => controller.onReplacedByAnotherAdmin(resolve)), controller };
}

test('a moderator adds a browser, drives it, loses it to another and takes it back', { timeout: 180_000 }, async () => {
  const { root, server, show } = await startCallPage({ signedInAs: 'anna' });
  const clara = await actAs(server, 'clara');
  // These spies still call the real methods; they just record the calls and the objects they were
  // made on.
  const opened = vi.spyOn(RTCPeerConnection.prototype, 'createDataChannel');
  const sent = vi.spyOn(RTCDataChannel.prototype, 'send');
  const requests = vi.spyOn(globalThis, 'fetch');
  onTestFinished(() => [opened, sent, requests].forEach((spy) => spy.mockRestore()));
  // A connection is listed once for each data channel opened on it, so the result tells none from
  // some rather than giving an exact number of peers.
  const countPeers = () =>
    (opened.mock.contexts as RTCPeerConnection[]).filter(({ signalingState }) => signalingState !== 'closed').length;
  await enterReview(root, show);
  root.navigation.toParticipants();
  await expect.element(panel.getByText('Anna Berg').first()).toBeVisible();
  // Before the preview flag is set the toolbar has no such button, even for a moderator.
  expect(toolbarButton()).toBeNull();
  setPreview(root, true);

  await button('Actions', panel).first().click();
  await page.getByText('Add Surfo participant').click();
  const [link, description] = [dialog.getByLabelText('Link'), dialog.getByLabelText('Description')];
  await link.fill('ftp://page.example');
  await expect.element(dialog).toHaveTextContent('Enter a link that starts with http:// or https://');
  await description.fill('a=b');
  await expect.element(dialog).toHaveTextContent('Description must not contain the = character');
  await description.fill('x'.repeat(131));
  await expect.element(dialog).toHaveTextContent('Description must not exceed 130 characters');
  await expect.element(button('Add', dialog)).toBeDisabled();
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  // The blanks around the link must be missing from the request body checked below.
  await link.fill(' https://page.example/plan ');
  await description.fill('The plan');
  await dialog.getByLabelText('Video stream speed').selectOptions('1024');
  // Choosing 30 and going back to Auto shows that a cleared choice leaves no fps in the body.
  await dialog.getByLabelText('Frame rate').selectOptions('30');
  await dialog.getByLabelText('Frame rate').selectOptions('Auto');
  // The first save has to fail while the dialog keeps its values, so the second click can send the
  // same form.
  await server.command('fail', { path: `/api/${SURFO}`, status: 500 });
  await button('Add', dialog).click();
  await expect.element(page.getByText('Failed to add Surfo participant')).toBeVisible();
  await server.command('lift', { path: `/api/${SURFO}` });
  await button('Add', dialog).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The failed attempt went to the same address, so the last match is taken. Matching the end of
  // the address leaves out longer paths such as the one for sessions.
  const [, creation] = requests.mock.calls.findLast(([url]) => typeof url === 'string' && url.endsWith(SURFO))!;
  expect(JSON.parse(creation!.body as string)).toEqual({
    uri: 'https://page.example/plan',
    title: 'The plan',
    bandwidth: 1024,
    call: true,
    autoCallOnAnyConnect: false,
  });

  await panel.getByText('The plan').hover();
  await button('Remote browser', panel).click();
  await aimAt(900, 500);
  await expect.element(forwarding).toBeChecked();
  // Shows who receives Alt+M: nobody here while keys are forwarded, and the application once
  // forwarding is off.
  const shortcut = vi.fn();
  onTestFinished(root.actionsOrchestrator.setKeyAltMUpNextAction(shortcut));
  // A Tab handled by this page would move the focus, so the focused element is kept for
  // comparison.
  const focused = document.activeElement;
  expect(hasTypedText()).toBe(false);
  // The single Escape in this sequence must not end forwarding, or the text after it would not
  // reach the remote page.
  await userEvent.keyboard('{Tab}{Escape}Hi all{Alt>}m{/Alt}');
  await expect.poll(hasTypedText).toBe(true);
  expect([shortcut.mock.calls, document.activeElement]).toEqual([[], focused]);
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  // Holds Escape down for three repeated keydowns and then lets go. That ends forwarding but
  // leaves the dialog open.
  await userEvent.keyboard('{Escape>3/}');
  await expect.element(forwarding).not.toBeChecked();
  await expect.element(dialog).toBeVisible();

  // Emptied so that the exact comparison below sees just the messages of the three buttons.
  sent.mockClear();
  await button('Back', dialog).click();
  await button('Forward', dialog).click();
  await button('Reload', dialog).click();
  await expect.poll(() => [hasMark(900, 500), hasTypedText()]).toEqual([false, false]);
  await expect.element(forwarding).not.toBeChecked();
  await userEvent.keyboard('{Alt>}m{/Alt}');
  expect(shortcut).toHaveBeenCalledOnce();
  expect(sent.mock.calls.flat()).toEqual(
    ['back', 'forward', 'reload'].map((url) => `{"type":"navigate","url":"${url}"}`),
  );

  // The expanded video has another size, so the next aim also tests the pointer mapping at a
  // different scale.
  await button('Expand', dialog).click();
  await expect.poll(() => topVideo().clientWidth).toBe(innerWidth);
  await aimAt(200, 650);
  await userEvent.keyboard('{Enter}');
  expect(sent.mock.calls.flat()).toContainEqual(expect.stringContaining('"Enter"'));
  // When expanded, one short Escape is enough to end forwarding; the next one then closes the
  // dialog.
  await userEvent.keyboard('{Escape}');
  await expect.element(forwarding).not.toBeChecked();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(countPeers()).toBe(0);

  await userEvent.click(toolbarButton()!);
  await seesPicture();
  const { replaced, controller } = await takeOver(clara);
  await expect.element(dialog).toHaveTextContent('The session has been transferred to another administrator');
  // The newest channel is the one takeOver opened. It must be open before control is taken back,
  // so that a live connection is replaced.
  await expect.poll(() => opened.mock.results.at(-1)!.value).toHaveProperty('readyState', 'open');
  await button('Take control').click();
  await replaced;
  // This controller runs in the same page, so countPeers would count its connection as well.
  controller.disconnect();
  await aimAt(640, 400);

  // Removing the participant on the server must close the dialog by itself and leave a message
  // outside it. The longer wait gives that news time to reach the page.
  await clara.ask('DELETE', 'v1/participant/3002/surfo-1');
  const gone = page.getByText('There are no participants connected via Surfo in the conference');
  await expect.element(gone, { timeout: 30_000 }).toBeVisible();
  expect([dialog.query(), countPeers()]).toEqual([null, 0]);

  expect(await clara.ask('POST', SURFO, { uri: 'https://next.example', title: 'Next' })).toEqual({ number: 'surfo-2' });
  // Opens the browser by participant number, the path that passes userNumber to the dialog, where
  // the toolbar button gives none.
  openRemoteBrowser('surfo-2');
  await seesPicture();
  // Hanging up with the dialog open must close it and release its peer, with no click on a close
  // button.
  await hangUp(root);
  await expect.element(dialog).not.toBeInTheDocument();
  expect(countPeers()).toBe(0);
});

test('who does not moderate is offered no browser', async () => {
  const { root, server, show } = await startCallPage({ signedInAs: 'ben' });
  const anna = await actAs(server, 'anna');
  await anna.ask('POST', 'v1/participants', { conference: '3002', participants: ['1002'] });
  await anna.ask('POST', SURFO, { uri: 'https://page.example', title: 'The plan' });
  // With the preview flag on, its absence cannot be the reason why the controls are missing.
  setPreview(root, true);
  await enterReview(root, show);
  // Sends the request directly, without a button; the dialog must stay away even then.
  openRemoteBrowser('surfo-1');
  await page
    .getByRole('navigation')
    .getByRole('button', { name: /Participants/ })
    .click();
  await expect.element(panel.getByText('The plan')).toBeVisible();
  await button('Actions', panel).first().click();
  // Waits for another entry of the same menu. Otherwise the check below, which does not wait,
  // could pass just because the menu was not drawn yet.
  await expect.element(page.getByText(/^Invite/)).toBeVisible();
  const offers = [page.getByText('Add Surfo participant'), button('Remote browser'), dialog];
  expect(offers.flatMap((offer) => offer.elements())).toEqual([]);
});
