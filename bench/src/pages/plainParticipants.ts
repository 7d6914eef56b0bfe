/*
 * Shows a room's participants as one plain row each, with nothing but the DOM. The function given
 * to the room page builds the empty list once and returns the poll, which fetches the whole list
 * and touches only rows that are new, changed or gone. The map from number to row carries the
 * state between polls.
 */
import type { ServerParticipant } from '@pelora/vcs-api';

import { exposeRoom } from './polledRoom';

const toLabel = ({ displayName, isModerator, params }: ServerParticipant) =>
  `${displayName}${isModerator ? ' *' : ''} ${params.remoteMic ? 'mic' : ''} ${params.remoteCam ? 'cam' : ''}`;

exposeRoom(({ host, conference, token }) => {
  document.body.insertAdjacentHTML(
    'beforeend',
    '<style>#list{height:600px;width:320px;overflow:auto}#list div{height:40px}</style><div id="list"></div>',
  );
  const list = document.querySelector('#list')!;
  const rows = new Map<string, HTMLElement>();

  return async () => {
    const answer = await fetch(`https://${host}/api/v1/participants/${conference}?filter=withAnonymousEnabled`, {
      headers: { Authorization: `Bearer ${token}` },
    });
    const { data } = JSON.parse(await answer.text()) as { data: { participants: ServerParticipant[] } };
    // Starts with every number shown before. Each one met in the answer is struck off, and what is
    // left has gone.
    const gone = new Set(rows.keys());
    for (const participant of data.participants) {
      const { number } = participant;
      gone.delete(number);
      const row = rows.get(number) ?? list.appendChild(document.createElement('div'));
      rows.set(number, row);
      const label = toLabel(participant);
      // Writing equal text would still replace the text node, so unchanged rows are left alone.
      if (row.textContent !== label) row.textContent = label;
    }
    for (const number of gone) {
      rows.get(number)?.remove();
      rows.delete(number);
    }
  };
});
