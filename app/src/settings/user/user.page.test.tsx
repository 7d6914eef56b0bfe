/*
 * Checks the user section from the page down to the stores: editing the name, choosing and
 * cropping an avatar, and the crop dialog alone. Pictures are painted on a canvas and put into the
 * file input by script, so that they take the same path as a user's choice.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { routes } from '../../navigation';
import { findAccessibilityFaults, shownMessages, startQuietPage } from '../../testing';
import { AvatarCropDialog } from './AvatarCropDialog';

const panel = page.getByRole('complementary');
const dialog = page.getByRole('dialog');
const button = (name: string) => page.getByRole('button', { name, exact: true });

async function openUserSection() {
  const started = await startQuietPage();
  started.root.navigationStore.activateRoute(routes.SETTINGS_USER_ROUTE.id);
  await expect.element(panel.getByText('PNG or JPEG, up to 5 MiB')).toBeVisible();
  return started;
}

/**
 * Gives a properly encoded PNG of the wanted size, which can be decoded, unlike the bare bytes
 * used for the bad files.
 */
async function paint(width: number, height: number): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return new File([await canvas.convertToBlob()], 'photo.png', { type: 'image/png' });
}

function choose(file: File): void {
  // A FileList has no constructor, so a DataTransfer supplies one. Setting files by script fires
  // no event, hence the change event dispatched by hand; it bubbles because React listens at the
  // root.
  const transfer = new DataTransfer();
  transfer.items.add(file);
  const input = panel.element().querySelector<HTMLInputElement>('input[type="file"]')!;
  input.files = transfer.files;
  input.dispatchEvent(new Event('change', { bubbles: true }));
}

test('a name is stored by "Done" only, and one that breaks a rule says why', async () => {
  const { restart } = await openUserSection();
  const field = panel.getByRole('textbox');
  await panel.getByText('Gus Guest').click();
  await expect.element(field).toHaveValue('Gus Guest');
  // 'G@;' has three characters and still falls short of the minimum of two, so not all of them
  // count.
  for (const [typed, reason] of [
    ['', 'Field is required'],
    ['é'.repeat(101), 'Name is too long'],
    ['G@;', 'Minimum 2 characters'],
  ] as const) {
    await field.fill(typed);
    await expect.element(panel.getByText(reason)).toBeVisible();
    await expect.element(button('Done')).toBeDisabled();
  }
  // The field still has the focus, so the reason is shown without marking it. After the tab the
  // reason becomes the field's own description.
  await expect.element(field).not.toHaveAttribute('aria-invalid');
  await userEvent.tab();
  await expect.element(field).toHaveAccessibleDescription('Minimum 2 characters');
  expect(await findAccessibilityFaults(panel.element())).toEqual([]);

  // Back must drop this text: the row is found by the old name again.
  await field.fill('Dropped');
  await button('Back').click();
  await panel.getByText('Gus Guest').click();
  await field.fill('Gustav');
  await button('Done').click();
  await expect.element(panel.getByText('Gustav')).toBeVisible();
  expect((await restart()).root.connectionSettingsStore.displayName).toBe('Gustav');
});

test('a file that will not do says why, a small picture is taken at once, and a large one is cropped first', async () => {
  const { root } = await openUserSection();
  const { avatar } = root.mediaDevicesStore.state;
  // Each row holds the type, the size in bytes, the reason shown and the number of messages. 5 MiB
  // is 5,242,880 bytes, so 6,000,000 is too large, and that case alone raises a message. The last
  // file passes both checks but can't be processed.
  for (const [type, size, reason, messages] of [
    ['image/gif', 10, 'Choose a PNG or JPEG image', 0],
    ['image/png', 6_000_000, /^Choose an image .*5 MiB/, 1],
    ['image/png', 10, /process/, 0],
  ] as const) {
    choose(new File([new Uint8Array(size)], 'photo', { type }));
    await expect.element(panel.getByText(reason)).toBeVisible();
    await expect.poll(() => shownMessages(root)).toHaveLength(messages);
    expect(avatar.getKind()).toBe('base');
  }
  expect(await findAccessibilityFaults(panel.element())).toEqual([]);

  // This size needs no crop, so the button for removal appears without a dialog.
  choose(await paint(640, 480));
  await button('Remove avatar').click();
  await expect.element(panel.getByText('PNG or JPEG, up to 5 MiB')).toBeVisible();

  const large = await paint(1920, 1440);
  choose(large);
  await expect.element(button('Save')).toBeEnabled();
  expect(await findAccessibilityFaults(dialog.element())).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(avatar.getKind()).toBe('base');

  // The same file can be chosen again after Escape has dropped it.
  choose(large);
  await expect.element(button('Save')).toBeEnabled();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Remove avatar')).toBeVisible();
  // The widest 16:9 area of this picture is 1920 by 1080; the avatar is kept at two thirds of
  // that.
  expect(avatar.getImage()).toMatchObject({ width: 1280, height: 720 });
  await expect.poll(avatar.getPersistence).toBe('synced');
});

test('Enter does nothing while there is no area to take', async () => {
  const { show, root } = await startQuietPage();
  const confirmed: unknown[] = [];
  show(
    <AvatarCropDialog
      source="data:image/png;base64,"
      actionsOrchestrator={root.actionsOrchestrator}
      onConfirm={(area) => confirmed.push(area)}
      onCancel={() => {}}
    />,
  );
  // Once the slider is visible the dialog is up, so Enter is pressed with its handlers in place.
  await expect.element(dialog.getByRole('slider')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Save')).toBeDisabled();
  expect(confirmed).toEqual([]);
});
