/*
 * Drops files on the upload area in a real browser and checks which of them reach `onDrop`.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { FileUpload } from './FileUpload';

test('files are taken by their kind, one where only one is wanted', async () => {
  const onDrop = vi.fn();
  mount(
    <FileUpload accept={{ 'video/mp4': ['.mp4'] }} multiple={false} onDrop={onDrop} browseFilesActionText="Open" />,
  );
  const video = new File(['x'], 'a.mp4', { type: 'video/mp4' });
  // The event starts at the button's text and has to bubble up to the root, which listens for
  // drops.
  const target = page.getByText('Open').element();
  const drop = async (...files: File[]) => {
    const dataTransfer = new DataTransfer();
    for (const file of files) dataTransfer.items.add(file);
    target.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
    // The dropped files are read asynchronously, so the call comes some time after the event.
    await expect.poll(() => onDrop).toHaveBeenCalled();
    const accepted = onDrop.mock.lastCall?.[0] as File[];
    // Otherwise the next drop would find this call and not wait for its own.
    onDrop.mockClear();
    return accepted.map(({ name }) => name);
  };
  expect(await drop(video)).toEqual(['a.mp4']);
  // A refused file still leads to a call, with an empty list.
  expect(await drop(new File(['x'], 'a.txt', { type: 'text/plain' }))).toEqual([]);
  expect(await drop(video, new File(['x'], 'b.mp4', { type: 'video/mp4' }))).toEqual(['a.mp4']);
});
