/*
 * Uploads one file twice through the hidden details of a real input and expects `onChange` to hear
 * of it both times.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { FileInput } from './FileInput';

test('the same file can be chosen twice', async () => {
  // Returns the names, so that the results of the mock show what each call was given.
  const onChange = vi.fn((files: File[]) => files.map(({ name }) => name));
  mount(
    <FileInput title="Import contacts" onChange={onChange}>
      Import
    </FileInput>,
  );
  const file = new File(['Ann'], 'contacts.csv');
  const input = page.getByTitle('Import contacts');
  await userEvent.upload(input, file);
  await userEvent.upload(input, file);
  expect(onChange.mock.results.map(({ value }) => value as string[])).toEqual([['contacts.csv'], ['contacts.csv']]);
});
