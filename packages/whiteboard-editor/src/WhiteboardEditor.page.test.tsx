/*
 * Mounts the whole editor in a browser and works it with pointer and key input, then checks the
 * result through the editor's handle, the DOM and the callbacks. Viewport and board height are
 * fixed, so the tests can use plain numbers: until the view is moved, a place on the surface has
 * the same coordinates in the scene. A console error or warning fails a test as well.
 */
import { mount } from '@pelora/clients-ui/testing';
import axe from 'axe-core';
import { useEffect } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';

import {
  type EditorHandle,
  parseSceneFile,
  type SceneElement,
  WhiteboardEditor,
  type WhiteboardEditorProps,
} from './index';
import { createRectangle } from './testing/elements';

const surface = page.getByRole('application');
/**
 * Exact, because a plain name would also match as part of a longer one: 'Link' would find 'Share
 * link' too. A pattern such as /^Open / is matched as it is.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

beforeEach(async () => {
  await page.viewport(900, 400);
  const complaints = [vi.spyOn(console, 'error'), vi.spyOn(console, 'warn')];
  return () => {
    // The calls are gathered before the spies are restored and checked afterwards, so a failing
    // check can't leave the spies behind for the next test.
    const calls = complaints.flatMap(({ mock }) => mock.calls);
    vi.restoreAllMocks();
    expect(calls).toEqual([]);
  };
});

async function showEditor(props: WhiteboardEditorProps = {}, elements: SceneElement[] = []) {
  let handle!: EditorHandle;
  const mounted = mount(
    <main style={{ height: 340 }}>
      <WhiteboardEditor initialData={{ elements }} onHandle={(given) => (handle = given)} autoFocus {...props} />
      <input aria-label="Chat" />
    </main>,
  );
  // Also bridges the time until onHandle has been called: reading the unset handle throws, which
  // the poll takes as a failed try.
  await expect.poll(() => handle.getAppState()).toMatchObject({ isLoading: false, height: 340 });
  return { handle, ...mounted };
}

const drag = (from: [number, number], to: [number, number]) =>
  userEvent.dragAndDrop(surface, surface, {
    sourcePosition: { x: from[0], y: from[1] },
    targetPosition: { x: to[0], y: to[1] },
  });

async function openFromMenu(name: string) {
  await button('Whiteboard menu').click();
  await button(name).click();
}

async function expectAccessible() {
  // A half faded control would give axe wrong contrasts, so running animations end first. A
  // cancelled one rejects its promise, hence allSettled; an endless one would hold the test up.
  await Promise.allSettled(document.getAnimations().map(({ finished }) => finished));
  const { violations } = await axe.run('.whiteboard-editor');
  expect(violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))).toEqual([]);
}

async function createPng(width: number, height: number) {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.fillRect(0, 0, width, height);
  return new File([await canvas.convertToBlob()], 'picture.png', { type: 'image/png' });
}

test('ground, ink and the colours to choose from stay as they are in a contrast theme', async () => {
  const { container } = await showEditor({}, [createRectangle('a', { color: 'red' })]);
  const forceColors = (value: 'active' | '') =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });
  // Registered before the contrast theme is switched on, so the emulation ends even when an
  // expectation fails.
  onTestFinished(() => forceColors('').then(() => {}));
  const listColours = () =>
    Array.from(container.querySelectorAll('.whiteboard-canvas *, .whiteboard-bar__swatch'), (part) => {
      const { backgroundColor, fill, stroke } = getComputedStyle(part);
      return [backgroundColor, fill, stroke];
    });
  const own = listColours();
  await forceColors('active');
  // Forced colours must not repaint the drawing or the swatches' own colours. Only the swatch's
  // border, checked next, follows the colour of the page's text.
  expect(listColours()).toEqual(own);
  // The ink may have the colour that the desktop gives the bar.
  const { borderWidth, borderColor } = getComputedStyle(container.querySelector('.whiteboard-bar__swatch')!);
  expect([borderWidth, borderColor]).toEqual(['1px', getComputedStyle(document.body).color]);
});

test('draws and types with mouse and keys, and leaves alone the keys of others', async () => {
  const { handle, container } = await showEditor();
  await drag([100, 100], [200, 150]);
  await userEvent.keyboard('r');
  await drag([300, 100], [400, 200]);
  await button('Red').click();
  await button('Text (T)').click();
  await surface.click({ position: { x: 500, y: 120 } });
  await userEvent.keyboard('<b>pore{Enter}two{Escape}');
  expect(handle.getSceneElements()).toMatchObject([
    { type: 'pen', x: 100, width: 100 },
    { type: 'rectangle', x: 300, height: 100, color: 'red' },
    { type: 'text', text: '<b>pore\ntwo', height: 50 },
  ]);
  expect([...container.querySelectorAll('tspan')].map(({ textContent }) => textContent)).toEqual(['<b>pore', 'two']);

  // Undo takes away the text, which leaves two elements. None of the later keys may reach the
  // board: neither e with Alt, nor the r and the undo typed into the chat field, nor the e typed
  // into the dialog. A second undo would leave one element, and a tool key would replace 'select'.
  await userEvent.keyboard('{Control>}z{/Control}{Alt>}e{/Alt}');
  await userEvent.type(page.getByRole('textbox', { name: 'Chat' }), 'pore{Control>}z{/Control}');
  await openFromMenu('Statistics');
  await userEvent.keyboard('e{Escape}');
  await expect.element(button('Whiteboard menu')).toHaveFocus();
  expect([handle.getAppState().tool, handle.getSceneElements().length]).toEqual(['select', 2]);
});

test('a text with smileys is as wide as what is drawn of it', async () => {
  const { handle, container } = await showEditor();
  await userEvent.keyboard('t');
  await surface.click({ position: { x: 100, y: 120 } });
  await page.getByRole('textbox', { name: 'Text' }).fill('Done 😀😀😀');
  await userEvent.keyboard('{Escape}');
  // The width that the editor stores must be that of the browser's own drawing, rounded up. Each
  // smiley is two UTF-16 units, so counting those would give a wrong width.
  const drawn = container.querySelector('tspan')!.getComputedTextLength();
  expect(handle.getSceneElements()).toMatchObject([{ text: 'Done 😀😀😀', width: Math.ceil(drawn) }]);
});

// Without it the browser writes what is typed into its session files.
test('neither a text nor an address is remembered by the browser', async () => {
  await showEditor({}, [createRectangle('a', { x: 200, y: 100 })]);
  await userEvent.keyboard('t');
  await surface.click({ position: { x: 100, y: 120 } });
  await expect.element(page.getByRole('textbox', { name: 'Text' })).toHaveAttribute('autocomplete', 'off');
  await userEvent.keyboard('{Escape}{Control>}a{/Control}');
  await button('Link').click();
  await expect.element(page.getByRole('textbox', { name: 'Address' })).toHaveAttribute('autocomplete', 'off');
});

test('takes pictures by choosing, pasting and dropping, and shows nothing else as one', async () => {
  const foreign = createRectangle('foreign', { type: 'image', fileId: 'foreign', status: 'error' });
  const { handle, container } = await showEditor({}, [foreign]);
  // A remote address isn't accepted as picture data: this element keeps its failure placeholder
  // and adds no image to the count of 3 below.
  handle.addFiles([{ id: 'foreign', mimeType: 'image/png', dataURL: 'https://example.org/a.png', created: 1 }]);
  const transfer = new DataTransfer();
  transfer.items.add(await createPng(40, 20));
  document.body.dispatchEvent(new ClipboardEvent('paste', { clipboardData: transfer, bubbles: true }));
  surface
    .element()
    .dispatchEvent(new DragEvent('drop', { dataTransfer: transfer, bubbles: true, clientX: 200, clientY: 90 }));
  const broken = new File(['no picture'], 'broken.png', { type: 'image/png' });
  await userEvent.upload(container.querySelector('input[type="file"]')!, [await createPng(2880, 1000), broken]);

  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('This file can’t be shown as a picture.');
  await expect.poll(() => container.querySelectorAll('image').length).toBe(3);
  await expect.element(page.getByRole('img', { name: 'The picture could not be loaded' })).toBeInTheDocument();
  const inserted = handle.getSceneElements().filter(({ status }) => status === 'pending');
  // The 40 by 20 picture is centred on the drop at 200, 90: 200 − 20 = 180 and 90 − 10 = 80.
  expect(inserted).toContainEqual(expect.objectContaining({ x: 180, y: 80 }));
  const widths = await Promise.all(
    inserted.map(async ({ fileId }) => {
      const response = await fetch(handle.getFiles()[String(fileId)]!.dataURL);
      return (await createImageBitmap(await response.blob())).width;
    }),
  );
  // The wide picture is stored scaled down from 2880 to 1440 pixels, while the small ones keep
  // their 40. Without the comparator 1440 would sort before 40, as text.
  expect(widths.toSorted((a, b) => a - b)).toEqual([40, 40, 1440]);
  expect(new Set(inserted.map(({ fileId }) => fileId)).size).toBe(3);
});

test.each(['light', 'dark'] as const)('exports, shares and keeps a shape in the %s theme', async (theme) => {
  const saved: Blob[] = [];
  const onExportToLink = vi
    .fn(async () => 'https://example.org/#json=1,key')
    .mockRejectedValueOnce(new Error('Too big'));
  const { handle } = await showEditor(
    { theme, onSaveFile: ({ body }) => saved.push(body), onExportToLink, onThemeChange() {} },
    [createRectangle('a', { fill: 'solid' })],
  );
  await userEvent.keyboard('{Control>}a{/Control}');
  await button('Whiteboard menu').click();
  await expectAccessible();
  await button('Library').click();
  await button('Keep the selection').click();
  await expect.element(button('Insert item 1')).toBeVisible();
  await expectAccessible();
  await button('Insert item 1').click();
  // The kept item is inserted at the middle of the view. With 900 by 340 that is 450, 170, and
  // 400, 120 is the corner of a 100 by 100 shape placed there.
  expect(handle.getSceneElements()).toMatchObject([{ id: 'a' }, { x: 400, y: 120, fill: 'solid' }]);

  await openFromMenu('Export');
  await button('Scene file').click();
  await button('PNG picture').click();
  await expect.poll(() => saved.length).toBe(2);
  await page.getByText('With background').click();
  await button('PNG picture').click();
  await expect.poll(() => saved.length).toBe(3);
  expect(parseSceneFile(await saved[0]!.text()).elements).toEqual(handle.getSceneElements());
  // Reads the alpha of two pixels per picture. The one at 1, 1 lies outside the shape and is clear
  // without a background; the one at 100, 100 falls on the solid fill and stays opaque.
  const alphas = await Promise.all(
    saved.slice(1).map(async (picture) => {
      const context = new OffscreenCanvas(200, 200).getContext('2d')!;
      context.drawImage(await createImageBitmap(picture), 0, 0);
      return [1, 100].map((place) => context.getImageData(place, place, 1, 1).data[3]);
    }),
  );
  expect(alphas).toEqual([
    [255, 255],
    [0, 255],
  ]);

  await button('Share link').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Too big');
  await button('Share link').click();
  await expect
    .element(page.getByRole('textbox', { name: 'Share link' }))
    .toHaveValue('https://example.org/#json=1,key');
  await expectAccessible();
});

test('opens a link only if it is http or https and the owner lets it', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await showEditor({ onLinkOpen: (link, event) => link.includes('refused') && event.preventDefault() }, [
    createRectangle('a', { x: 200, y: 100 }),
  ]);
  const attachAndOpen = async (address: string) => {
    await button('Link').click();
    await page.getByRole('textbox', { name: 'Address' }).fill(address);
    await userEvent.keyboard('{Enter}');
    await button(/^Open /).click();
  };
  await userEvent.keyboard('{Control>}a{/Control}');
  await attachAndOpen('example.org');
  await attachAndOpen('refused.example.org');
  await attachAndOpen('file:///etc/hosts');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Only http and https');
  // The second address was cancelled in onLinkOpen, and the third failed the protocol check in
  // openLink. The first must have got its https before it reached openLink, which would resolve a
  // bare name against the page's own address.
  expect(open.mock.calls.map(([address]) => String(address))).toEqual(['https://example.org/']);
});

test('shows the others, bears their broken fields, and follows one until the view is moved', async () => {
  const onPointerUpdate = vi.fn();
  const { handle } = await showEditor({ isCollaborating: true, onPointerUpdate });
  const onFollow = vi.fn();
  onTestFinished(handle.onUserFollow(onFollow));
  // The entry 'odd' has an object for a name, a number for a pointer and a string for its
  // selection. It must neither break the board nor cause a console message.
  handle.updateScene({
    collaborators: new Map([
      ['anna', { username: '\u202EAnna', pointer: { x: 300, y: 150 } }],
      ['clara', { username: 'Clara', userState: 'away' }],
      ['odd', JSON.parse('{"username":{},"pointer":7,"selectedElementIds":"a"}')],
    ]),
  });
  // The name was sent with a right-to-left override in front, which must not reach the label: the
  // exact match on 'Anna' would fail with it.
  await expect.element(page.getByText('Anna', { exact: true })).toBeVisible();
  await expect.element(button('Follow Clara, away')).toBeVisible();
  await button('Follow Anna').click();
  await expect.element(page.getByText('Following Anna')).toBeVisible();
  await button('On the board: 3').click();
  await expectAccessible();
  await button('Move the view (H)').click();
  await drag([200, 200], [150, 180]);
  // Dragging 50 left and 20 up moves the visible part 50 right and 20 down. The pointer ends at
  // 150, 180 on the surface, which is now 200, 200 in the scene, the same point that it took hold
  // of.
  expect(handle.getVisibleSceneBounds().slice(0, 2)).toEqual([50, 20]);
  expect(onPointerUpdate.mock.lastCall?.[0]).toMatchObject({ pointer: { x: 200, y: 200 }, button: 'up' });
  expect(onFollow.mock.calls.flat()).toEqual([true, false].map((isFollowing) => ({ socketId: 'anna', isFollowing })));
});

test('unloads before its children end, declines an open question, and takes no key afterwards', async () => {
  const order: string[] = [];
  function Child() {
    useEffect(() => () => void order.push('child'), []);
    return null;
  }
  const { handle, update } = await showEditor({ onUnload: () => void order.push('unload'), children: <Child /> });
  const answer = handle.confirm({ title: 'Replace?', description: 'All of it.', actionLabel: 'Replace' });
  await expect.element(page.getByRole('alertdialog', { name: 'Replace?' })).toHaveFocus();
  update(null);
  await userEvent.keyboard('e');
  // React cleans up the editor's layout effect before the child's passive effect, which gives this
  // order. Closing answers the open question with false, and e no longer changes the tool, though
  // the handle can still be read.
  expect([order, await answer, handle.getAppState().tool]).toEqual([['unload', 'child'], false, 'pen']);
});
