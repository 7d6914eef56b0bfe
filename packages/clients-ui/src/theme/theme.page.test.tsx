/*
 * Checks in a real browser what the theme styles resolve to: page colours, control colours under
 * forced colours, and the look of characters that have two. The colour tests set `data-theme` on
 * the root element and emulate the desktop through the DevTools protocol, then read computed
 * styles. Both settings belong to the whole page and outlast a test, so they are reset after each
 * one.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { cdp } from 'vitest/browser';

import { Checkbox, Radio, RadioSwitch, Slider, ToggleSwitch } from '../controls';
import { AudioInputLevel } from '../media';
import { mount } from '../testing';

const root = document.documentElement;

/**
 * An empty value ends the emulation of a feature. Both features are sent each time, so a call
 * without `forcedColors` also lifts forced colours set earlier.
 */
async function preferScheme(value: 'dark' | 'light' | '', forcedColors: 'active' | '' = '') {
  const features = [
    { name: 'prefers-color-scheme', value },
    { name: 'forced-colors', value: forcedColors },
  ];
  await cdp().send('Emulation.setEmulatedMedia', { features });
}

afterEach(async () => {
  delete root.dataset.theme;
  await preferScheme('');
});

// A theme name that is not known, "sepia" here, shows dark even on a light desktop.
test.each([
  ['dark', 'light', 'dark'],
  ['light', 'dark', 'light'],
  ['system', 'dark', 'dark'],
  ['system', 'light', 'light'],
  ['sepia', 'light', 'dark'],
] as const)('the theme "%s" on a %s desktop is %s, and a part of the page can differ', async (theme, scheme, shown) => {
  root.dataset.theme = theme;
  await preferScheme(scheme);
  const { container } = mount(
    ['light', 'dark'].map((colorScheme) => (
      <div key={colorScheme} style={{ colorScheme }}>
        <p style={{ background: 'var(--ui-sys-color-background)' }} />
      </div>
    )),
  );
  // Each part sets its own `color-scheme`, so one variable yields both reference colours. They
  // must differ, or the comparison with the body would prove nothing.
  const [light, dark] = Array.from(container.querySelectorAll('p'), (part) => getComputedStyle(part).backgroundColor);
  expect(light).not.toBe(dark);
  expect(getComputedStyle(document.body).backgroundColor).toBe({ light, dark }[shown]);
});

test('controls keep their colours in a contrast theme, and suit its ground', async () => {
  root.dataset.theme = 'dark';
  await preferScheme('dark');
  const change = () => {};
  const [microphone] = (await navigator.mediaDevices.getUserMedia({ audio: true })).getAudioTracks() as [
    MediaStreamTrack,
  ];
  onTestFinished(() => microphone.stop());
  const { container } = mount(
    [true, false].map((checked) => (
      <div key={String(checked)}>
        <Checkbox checked={checked} />
        <Radio checked={checked} />
        <RadioSwitch checked={checked} />
        <ToggleSwitch checked={checked} onChange={change} />
        <Slider value={40} onChange={change} />
        <AudioInputLevel audioTrack={microphone} />
      </div>
    )),
  );
  const listColours = () => {
    // Jumps running transitions to their end; otherwise colours could be read halfway through a
    // change.
    for (const animation of document.getAnimations()) animation.finish();
    return Array.from(container.querySelectorAll('*'), (part) => getComputedStyle(part).backgroundColor);
  };
  const own = listColours();
  root.dataset.theme = 'light';
  await preferScheme('dark', 'active');
  expect(listColours()).toEqual(own);
});

test.each([
  ['😀', '\uFE0F'],
  ['1', '\uFE0E'],
  ['#', '\uFE0E'],
  ['©', '\uFE0E'],
  ['✔', '\uFE0E'],
])('of its two looks, %s has the usual one in every text', (character, selector) => {
  // Ten repetitions magnify a difference between the glyphs; the widths must then agree to within
  // 0.05 pixels.
  const { container } = mount(
    [character, character + selector].map((text) => (
      <span key={text} style={{ font: 'var(--ui-sys-font-body)' }}>
        {text.repeat(10)}
      </span>
    )),
  );
  const [plain, chosen] = Array.from(container.querySelectorAll('span'), (text) => text.getBoundingClientRect().width);
  expect(plain).toBeCloseTo(chosen!, 1);
});
