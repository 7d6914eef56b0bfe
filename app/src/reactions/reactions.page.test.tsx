/*
 * Browser tests of the reactions button and the overlay on a call page. The first follows one room
 * through naming, withdrawal, a flood, a new token, keyboard use and an overlay that goes and
 * returns; its steps build on each other and share `token` and the channel. The second checks
 * where the focus rests after a pick by mouse. In the first, a style pauses the flights, so that
 * chips stay until a step ends them.
 */
import { noop } from '@pelora/utils';
import { when } from 'mobx';
import { isAlive } from 'mobx-state-tree';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { findAccessibilityFaults, placeCall, startCallPage } from '../testing';
import { ReactionsOverlay } from './overlay/ReactionsOverlay';
import { ReactionsSender } from './sender/ReactionsSender';

const button = page.getByRole('button', { name: 'Reactions' });
const picker = page.getByRole('group', { name: 'Reactions' });
const findFlying = () => [...document.querySelectorAll('.reaction-container')];
const readChips = () => findFlying().map((item) => item.textContent);

/**
 * Jumps each flying animation to its end, which works on paused ones too. The event for that end
 * lets the overlay remove the item.
 */
function endFlights() {
  for (const animation of document.getAnimations())
    if (animation instanceof CSSAnimation && animation.animationName.startsWith('flying')) animation.finish();
}

test('reactions are named, taken back, and go on under a new token', async () => {
  const { root, server, show } = await startCallPage();
  await placeCall(root, '10001');
  const user = root.roomChannelPorts.user;
  // The ports below read this variable at each call, so a new value together with a 'change' event
  // acts as a renewed token.
  let token = user.getActiveAccessToken(server.host)!;
  const tokenChanges = new EventTarget();
  const ports = {
    ...user,
    getActiveAccessToken: () => token,
    onChangeActiveTokens: (listener: () => void) => {
      tokenChanges.addEventListener('change', listener);
      return () => tokenChanges.removeEventListener('change', listener);
    },
  };
  // Only 2002 has a name, so other authors appear under their number. The markup in the name has
  // to reach the chip as plain text.
  const participants = {
    getParticipantByNumber: (number: string) => (number === '2002' ? { displayName: '<b>Dora</b>' } : undefined),
  };
  const onShow = vi.fn();
  const showReactions = (hasOverlay: boolean) =>
    show(
      <>
        <style>{'.flying-animation { animation-play-state: paused !important; }'}</style>
        <ReactionsSender ports={ports} onShowReactionsPanel={onShow} />
        {hasOverlay && (
          <ReactionsOverlay
            ports={ports}
            participants={participants}
            conference={{ hasEnabledReactions: () => true }}
          />
        )}
      </>,
    );
  showReactions(true);
  // Takes the channel that belongs to the current `token` and waits for its login. Called again
  // after the token has changed, it yields another channel.
  const hold = async () => {
    const auth = { token, room: '10001', serverUrl: server.host, uid: user.getAuthorizationUser()! };
    const { serviceChannel } = user.getServiceChannel(auth, 'test');
    await when(() => serviceChannel.isAvailable);
    return serviceChannel;
  };
  const channel = await hold();
  await expect.element(button).toBeEnabled();

  // A withdrawal that matches nothing holds up nobody behind it.
  channel.pushToOutputDeleteReaction('nothing');
  const hand = channel.pushOutputReaction({ authorId: '2002', type: 'WAVING_HAND' });
  channel.pushOutputReaction({ authorId: '2999', type: 'FIRE' });
  // The own id in capitals must still be recognised and shown as 'You'.
  channel.pushOutputReaction({ authorId: user.getAuthorId()!.toUpperCase(), type: 'HEART' });
  await expect.poll(readChips).toEqual(['<b>Dora</b>', '2999', 'You']);
  channel.pushToOutputDeleteReaction(hand!);
  await expect.poll(readChips).toEqual(['2999', 'You']);
  endFlights();
  await expect.poll(readChips).toEqual([]);

  // Writes straight into the input queue, without the server: 300 reactions with the references
  // '0' to '299'. The feed shows the first 50 and drops the rest.
  const sendFlood = (authorId: string) => {
    for (let count = 0; count < 300; count++)
      channel.pushToInputReactions({ type: 'reaction', payload: { authorId, type: 'FIRE', referenceId: `${count}` } });
  };
  sendFlood('2998');
  await expect.poll(readChips).toHaveLength(50);
  expect(new Set(findFlying().map((item) => item.getBoundingClientRect().left)).size).toBe(50);
  // Taking back reference '0' leaves 49 in flight, so the second flood finds a single free place.
  // The chips at positions 48 and 49 are then the last '2998' and one '2999'.
  channel.pushToInputReactions({ type: 'delete_reaction', payload: { referenceId: '0' } });
  sendFlood('2999');
  await expect.poll(() => readChips().slice(48)).toEqual(['2998', '2999']);
  endFlights();
  await expect.poll(readChips).toEqual([]);

  // The test gives up its own hold first. Otherwise its listener would remain on the old channel,
  // which has to be gone once the views have moved on.
  channel.removeListener('test');
  token = root.userConnectionStateStore.state.getConferenceToken()!;
  tokenChanges.dispatchEvent(new Event('change'));
  const renewed = await hold();
  // The three are the sender, the overlay and the test itself.
  await expect.poll(() => renewed.listeners.size).toBe(3);
  expect(isAlive(channel)).toBe(false);

  await expect.element(button).toBeEnabled();
  button.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(picker.getByRole('button').first()).toHaveFocus();
  expect(await findAccessibilityFaults(picker.element())).toEqual([]);
  // The first Enter sends the focused emoji, Tab moves to the next, and the second Enter sends
  // that one. Both arrive because the picker stays open between them.
  await userEvent.keyboard('{Enter}{Tab}{Enter}');
  await expect.poll(readChips).toEqual(['You', 'You']);
  await userEvent.keyboard('{Escape}');
  await expect.element(button).toHaveFocus();
  expect(onShow.mock.calls).toEqual([[true], [false]]);

  // Without the overlay nobody drains the input queue, so the next reaction waits there. The
  // returning overlay must clear it unseen, and only the heart sent after that may fly.
  showReactions(false);
  await expect.poll(() => renewed.listeners.size).toBe(2);
  renewed.pushOutputReaction({ authorId: '2999', type: 'FIRE' });
  await when(() => !renewed.inputReactions.isEmpty);
  showReactions(true);
  await expect.poll(() => renewed.inputReactions.isEmpty).toBe(true);
  renewed.pushOutputReaction({ authorId: '2002', type: 'HEART' });
  await expect.poll(readChips).toEqual(['<b>Dora</b>']);
});

test('a reaction by mouse leaves the focus with whoever is writing, and otherwise with nobody', async () => {
  const { root, show } = await startCallPage();
  await placeCall(root, '10001');
  show(
    <>
      <textarea />
      <ReactionsSender ports={root.roomChannelPorts.user} onShowReactionsPanel={noop} />
    </>,
  );
  const field = page.getByRole('textbox');
  const fire = picker.getByAltText('🔥');
  await field.click();
  await button.click();
  await fire.click();
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(picker).not.toBeInTheDocument();
  await expect.element(field).toHaveFocus();

  // Opened by key, the picker holds the focus itself. A click on an emoji must then release it to
  // the body, with the picker still open.
  button.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(picker.getByRole('button').first()).toHaveFocus();
  await fire.click();
  expect(document.activeElement).toBe(document.body); // so that Space talks
  await expect.element(picker).toBeVisible();
});
