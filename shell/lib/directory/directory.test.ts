import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { getConfigORMAFromFile } from './getConfigORMAFromFile';

const SELECTION = `<?xml version="1.0" encoding="UTF-8"?>
<VSC_POST>
  <PHONE phoneNumber="007" pswd=" a&amp;&#1073; " serverIP="10.0.0.1"/>
  <POST objID="1" postID="2" postname="Head"/>
</VSC_POST>`;

const ADDRESS_BOOK = `<VIDEOCONFERENSE_ADDRESS_BOOK>
  <GROUP objID="1" name=" North " abbr="N">
    <POST postID="5" postname=" Ann " spostname="A"><PHONE phoneNumber="0105"/></POST>
    <GROUP objID="3" groupID="7" prefix="p" name="Port" abbr="P"/>
  </GROUP>
  <OBJECT objID="9" groupID="" name="First" abbr="F"></OBJECT>
</VIDEOCONFERENSE_ADDRESS_BOOK>`;

const empty = { groups: [], contacts: [] };

let home: string;
const warnings: string[] = [];
const read = (selection: string | undefined, addressBook: string | undefined) => {
  if (selection !== undefined) writeFileSync(join(home, '.qdl/vcs_selection.xml'), selection);
  if (addressBook !== undefined) writeFileSync(join(home, '.qdl/vcs_address_book.xml'), addressBook);
  return getConfigORMAFromFile({ warn: (text) => void warnings.push(text) }, home);
};
const printed = vi.spyOn(console, 'log').mockImplementation(() => {});

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'home-'));
  mkdirSync(join(home, '.qdl'));
  warnings.length = 0;
  printed.mockClear();
});
afterEach(() => rmSync(home, { recursive: true }));

test('reads the post and the address book', async () => {
  expect(await read(SELECTION, ADDRESS_BOOK)).toEqual({
    settings: {
      phoneNumber: '007',
      pswd: ' a&б ',
      serverIP: '10.0.0.1',
      objID: '1',
      postID: '2',
      postname: 'Head',
    },
    addressBook: [
      { ...empty, uuid: '9', name: 'First', abbr: 'F' },
      {
        uuid: '1',
        name: 'North',
        abbr: 'N',
        contacts: [{ uuid: '1-5', number: '0105', name: 'Ann', abbr: 'A' }],
        groups: [{ ...empty, uuid: '1-p-7', name: 'Port', abbr: 'P' }],
      },
    ],
  });
  expect((await read(SELECTION, '<VIDEOCONFERENSE_ADDRESS_BOOK/>'))?.addressBook).toEqual([]);
});

test('a missing file is a warning', async () => {
  expect(await read(SELECTION, undefined)).toBeUndefined();
  expect(warnings).toEqual([expect.stringMatching(/^failed to read ORMA config: ENOENT/)]);
});

test.each([
  ['no XML', SELECTION, 'nothing'],
  ['a group without an abbreviation', SELECTION, ADDRESS_BOOK.replace('abbr="P"', '')],
  ['a contact without a phone', SELECTION, ADDRESS_BOOK.replace('<PHONE phoneNumber="0105"/>', '')],
  ['two phones', SELECTION.replace('<PHONE', '<PHONE phoneNumber="1"/><PHONE'), ADDRESS_BOOK],
  ['a post without attributes', SELECTION.replace(/<POST .*>/, '<POST/>'), ADDRESS_BOOK],
])('%s drops the whole import', async (_name, selection, addressBook) => {
  expect(await read(selection, addressBook)).toBeUndefined();
  expect(printed.mock.calls).toEqual([['error', expect.any(Error)]]);
});

test('a broken file does not give its password away', async () => {
  await read(SELECTION.replace('&amp;', '"secret '), ADDRESS_BOOK);
  expect(printed.mock.calls).toHaveLength(1);
  expect(String(printed.mock.calls[0])).not.toContain('secret');
});
