import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';

import { Fab } from '../buttons/Fab/Fab';
import { mount } from '../testing';
import { pressOnce } from './pressOnce';

function Recorder() {
  const [presses, setPresses] = useState(0);
  return <button onClick={() => setPresses(presses + 1)}>{`Pressed ${presses} times`}</button>;
}

test('a held Enter presses a button once, and the next Enter presses it again', async () => {
  onTestFinished(pressOnce());
  mount(<Recorder />);
  await userEvent.tab();
  await userEvent.keyboard('{Enter>3/}');
  await expect.element(page.getByRole('button')).toHaveTextContent('Pressed 1 times');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button')).toHaveTextContent('Pressed 2 times');
});

test.each([
  { name: 'Decline', what: 'another button', uncovered: <button>Call</button>, times: 0 },
  { name: 'Add', what: 'a box to tick', uncovered: <input type="checkbox" />, times: 0 },
  { name: 'Open', what: 'what closes at a click beside it', uncovered: 'Beside', times: 0 },
  { name: 'Remove', what: 'the next of the same name', uncovered: <button>Remove</button>, times: 1 },
])('after $name, the second click of a double click presses $what $times times', async (example) => {
  const { name, uncovered, times } = example;
  onTestFinished(pressOnce());
  const onClick = vi.fn();
  function Example() {
    const [isOver, setIsOver] = useState(false);
    return isOver ? <div onClick={onClick}>{uncovered}</div> : <button onClick={() => setIsOver(true)}>{name}</button>;
  }
  mount(<Example />);
  await page.getByRole('button', { name }).dblClick({ position: { x: 4, y: 4 } });
  expect(onClick).toHaveBeenCalledTimes(times);
});

test('whoever has pressed a button too early, or just beside it, presses it by the second click', async () => {
  onTestFinished(pressOnce());
  const onClick = vi.fn();
  function Example() {
    const [isReady, setIsReady] = useState(false);
    return (
      <div onClick={() => setIsReady(true)}>
        <button style={{ pointerEvents: isReady ? 'auto' : 'none' }} onClick={onClick}>
          Accept
        </button>
      </div>
    );
  }
  mount(<Example />);
  await page.getByRole('button').dblClick({ force: true });
  expect(onClick).toHaveBeenCalledOnce();
});

test.each([
  { state: 'on', isOn: true, times: 1 },
  { state: 'off', isOn: false, times: 0 },
])(
  'three clicks, of which the first closes a dialog, press the button of a microphone that is $state $times times',
  async (example) => {
    onTestFinished(pressOnce());
    const onClick = vi.fn();
    function Example() {
      const [isOpen, setIsOpen] = useState(true);
      const [isOn, setIsOn] = useState(example.isOn);
      const toggle = () => {
        onClick();
        setIsOn(!isOn);
      };
      return isOpen ? (
        <div onClick={() => setIsOpen(false)}>Dialog</div>
      ) : (
        <Fab isOnAir={isOn} icon="mic" onClick={toggle} />
      );
    }
    mount(<Example />);
    await page.getByText('Dialog').tripleClick({ position: { x: 10, y: 10 } });
    expect(onClick).toHaveBeenCalledTimes(example.times);
  },
);

test('fast taps press every key, also one twice in a row', async () => {
  onTestFinished(pressOnce());
  const typed: string[] = [];
  mount(
    ['0', '1', '3'].map((key) => (
      <button key={key} style={{ margin: 20 }} onClick={() => typed.push(key)}>
        {key}
      </button>
    )),
  );
  // The browser counts from the corner of its window, where the page may be drawn smaller than it is.
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / innerWidth;
  const sendTouch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    cdp().send('Input.dispatchTouchEvent', { type, touchPoints });
  const tap = (key: string) => {
    const { x, y } = page.getByRole('button', { name: key }).element().getBoundingClientRect();
    const point = { x: frame.x + (x + 4) * scale, y: frame.y + (y + 4) * scale };
    return [sendTouch('touchStart', [point]), sendTouch('touchEnd', [])];
  };
  await cdp().send('Input.setIgnoreInputEvents', { ignore: false }); // only after a first order do they keep their order
  // Without a pause: the next finger is down before the browser makes a click of a tap.
  await Promise.all(['3', '0', '0', '1'].flatMap(tap));
  await expect.poll(() => typed.join('')).toBe('3001');
});
