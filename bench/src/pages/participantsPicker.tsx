// The picker of participants over an address book of 10,000 entries, and the plainest page that searches the same.
import { AddParticipantsModal } from '@pelora/app/conference-form/late';

import { frame, hide, render, shows, takeLongTasks } from './frame';

/**
 * Numbers run from 100000 to 109999, so each has six digits, no two are alike, and every name
 * begins with "Person 1". Index 7,123 gives "Person 107123".
 */
const entries = Array.from({ length: 10_000 }, (_, index) => {
  const number = String(100_000 + index);
  return { uuid: `person-${number}`, name: `Person ${number}`, number };
});
/**
 * This is the entry with the last index, 9,999, so the plain page offers 9,999 entries and not
 * 10,000.
 */
const participants = [{ number: '109999' }];

const subscribe = () => () => {};

async function showPicker() {
  render(
    <AddParticipantsModal
      coreApi={{
        getContacts: () => [],
        getAddressBook: () => entries,
        hasSyncedContacts: () => true,
        hasSyncedAddressBook: () => true,
      }}
      serverApi={{ onChangeStatuses: subscribe }}
      actionsOrchestrator={{ setEscapeNextAction: subscribe, setEnterNextAction: subscribe }}
      getParticipants={() => participants}
      hasSynced={() => true}
      onEnter={hide}
      onClose={hide}
    />,
  );
  await shows('Person 100000');
}

async function showPlain() {
  // Filtered once, before any drawing, so a key pays only for the search in the text.
  const offered = entries.filter(({ number }) => !participants.some((each) => each.number === number));
  const field = document.createElement('input');
  const rows = document.createElement('div');
  const draw = () => {
    const text = field.value.toLowerCase();
    const found = offered.filter(({ name, number }) => name.toLowerCase().includes(text) || number.includes(text));
    const toRow = ({ name, number }: (typeof entries)[number]) =>
      Object.assign(document.createElement('div'), { textContent: `${name} ${number}` });
    // The heading counts all matches, while at most ten rows are built. For "107123" both are one.
    rows.replaceChildren(`Accounts (${found.length})`, ...found.slice(0, 10).map(toRow));
  };
  field.addEventListener('input', draw);
  frame.append(field, rows);
  // The first drawing needs no input event. Without it no row would exist for the wait below to
  // find.
  draw();
  await shows('Person 100000');
}

Object.assign(globalThis, { showPicker, showPlain, shows, takeLongTasks, hide });
