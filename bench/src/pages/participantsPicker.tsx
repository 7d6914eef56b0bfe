// The picker of participants over an address book of 10,000 entries, and the plainest page that searches the same.
import { AddParticipantsModal } from '@pelora/app/conference-form/late';
import { createRoot } from 'react-dom/client';

const entries = Array.from({ length: 10_000 }, (_, index) => {
  const number = String(100_000 + index);
  return { uuid: `person-${number}`, name: `Person ${number}`, number };
});
const participants = [{ number: '109999' }];

const frame = document.body.appendChild(document.createElement('div'));
const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
const subscribe = () => () => {};

async function shows(text: string) {
  // oxlint-disable-next-line no-await-in-loop -- frame by frame
  while (!frame.textContent.includes(text)) await painted();
  await painted();
}

let hide = () => frame.replaceChildren();

async function showPicker() {
  const root = createRoot(frame.appendChild(document.createElement('div')));
  hide = () => {
    root.unmount();
    frame.replaceChildren();
  };
  root.render(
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
  const offered = entries.filter(({ number }) => !participants.some((each) => each.number === number));
  const field = document.createElement('input');
  const rows = document.createElement('div');
  const draw = () => {
    const text = field.value.toLowerCase();
    const found = offered.filter(({ name, number }) => name.toLowerCase().includes(text) || number.includes(text));
    const toRow = ({ name, number }: (typeof entries)[number]) =>
      Object.assign(document.createElement('div'), { textContent: `${name} ${number}` });
    rows.replaceChildren(`Accounts (${found.length})`, ...found.slice(0, 10).map(toRow));
  };
  field.addEventListener('input', draw);
  frame.append(field, rows);
  hide = () => frame.replaceChildren();
  draw();
  await shows('Person 100000');
}

let longTasks = 0;
const longTaskObserver = new PerformanceObserver((found) => {
  longTasks += found.getEntries().length;
});
longTaskObserver.observe({ entryTypes: ['longtask'] });

/** Of more than 50 ms, since it was last asked. */
function takeLongTasks(): number {
  const count = longTasks + longTaskObserver.takeRecords().length;
  longTasks = 0;
  return count;
}

Object.assign(globalThis, { showPicker, showPlain, shows, takeLongTasks, hide: () => hide() });
