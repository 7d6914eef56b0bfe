/*
 * Shows who shares the board as a dropdown: the total on its face, a few people as shortcuts
 * beside it and the full list inside. People come from the editor's `passing` state, while the
 * person being followed is kept in `board.state.userToFollow`. Shortcuts and rows take their
 * behaviour from the same `getButtonProps`, so they agree on label, pressed state and click. The
 * observer wrapper redraws the list when the observable values it reads change.
 */
import './PeopleList.css';

import { createBlock, Icon } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import { useEditor, useTexts } from '../context';
import type { Person } from '../model/people';
import { Dropdown, dropdown } from './Dropdown';
import { getInitials, getPersonColor } from './personLook';

const block = createBlock('whiteboard-people');

/**
 * Limits the shortcuts alone: with five others present, three get a disc beside the dropdown and
 * all five get a row in it.
 */
const MOST_DISCS = 3;

/**
 * Hidden from assistive technology because the name already stands in the label or text around it.
 * Without a name there are no initials, so an icon fills the disc.
 */
function Disc({ person }: { person: Person }) {
  return (
    <span
      className={block.element('disc', { state: person.state })}
      style={{ background: getPersonColor(person) }}
      data-initials={getInitials(person)}
      aria-hidden
    >
      {person.name === undefined && <Icon icon="person" size="smallest" />}
    </span>
  );
}

/** Who is on the board: the first few as discs, all of them in a list. A click on somebody follows their view. */
export const PeopleList = observer(function PeopleList() {
  const { board, view, passing } = useEditor();
  const text = useTexts();
  const { people } = passing;
  if (people.length === 0) return null;

  // The current user gets a row but no button, since following oneself makes no sense; the count
  // still includes them.
  const others = people.filter(({ isCurrentUser }) => !isCurrentUser);
  const self = people.find(({ isCurrentUser }) => isCurrentUser);
  const getName = ({ name }: Person) => name ?? text('people.unnamed');
  const getState = ({ state }: Person) => (state === 'active' ? undefined : text(`people.${state}`));
  const getButtonProps = (person: Person) => {
    const isFollowed = board.state.userToFollow === person.socketId;
    // An active person has no state text, so `filter` drops it and the label has no trailing
    // comma.
    const label = [text('people.follow', { name: getName(person) }), getState(person)].filter(Boolean).join(', ');
    return {
      title: label,
      'aria-label': label,
      'aria-pressed': isFollowed,
      // A second click on the followed person passes null, which ends the following.
      onClick: () => view.follow(isFollowed ? null : person.socketId),
    };
  };

  return (
    <Dropdown
      label={`${text('people.title')}: ${people.length}`}
      side="end"
      before={others.slice(0, MOST_DISCS).map((person) => (
        <button key={person.socketId} type="button" className={block.element('shortcut')} {...getButtonProps(person)}>
          <Disc person={person} />
        </button>
      ))}
      face={
        <>
          <Icon icon="people" size="inherit" />
          <span className={dropdown.element('note')}>{people.length}</span>
        </>
      }
    >
      {() => (
        <>
          {self && (
            <div className={dropdown.element('row')}>
              <Disc person={self} />
              <span className={dropdown.element('label')}>{self.name ?? text('people.you')}</span>
              {self.name && <span className={dropdown.element('note')}>{text('people.you')}</span>}
            </div>
          )}
          {others.map((person) => (
            <button key={person.socketId} type="button" className={dropdown.element('row')} {...getButtonProps(person)}>
              <Disc person={person} />
              <span className={dropdown.element('label')}>{getName(person)}</span>{' '}
              <span className={dropdown.element('note')}>{getState(person)}</span>
            </button>
          ))}
        </>
      )}
    </Dropdown>
  );
});
