/*
 * Draws the column of members: a box for participants and one for moderators, each with a count
 * and a button to add more. Participants are listed and searched here, while the moderators' list
 * and both windows for adding come in as components through `features`. The buttons only tell
 * `form`, which then says through its flags which window to show.
 */
import {
  Button,
  List,
  LoadMoreControl,
  useFormatMessage,
  useSearchableList,
  VisibilityProvider,
} from '@pelora/clients-ui';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useId } from 'react';

import { Dialog } from '../../shared';
import { ListNote, RemovableRow, SearchField } from '../members/listParts';
import { ROW_LIMITS } from '../members/useShowMorePaging';
import type { FormView, MemberFeatures } from './presenters';

type MemberBoxProps = {
  title: MessageDescriptor;
  /**
   * Put into the title's text. It is given by the caller, not counted from the rows, so a search
   * doesn't change it.
   */
  count: number;
  /**
   * Says where the new members come from, since the button's visible text is the same in both
   * boxes.
   */
  addTitle: MessageDescriptor;
  onAdd: () => void;
  children: ReactNode;
};

function MemberBox({ title, count, addTitle, onAdd, children }: MemberBoxProps) {
  const formatMessage = useFormatMessage();
  // Both boxes are on the page at once, so a fixed id would occur twice and the label of one
  // section could point to the other's title.
  const titleId = useId();
  return (
    <section className="member-box" aria-labelledby={titleId}>
      <div className="member-box__header">
        <h3 id={titleId} className="member-box__title">
          {formatMessage(title, { count })}
        </h3>
        <Button size="small" color="blue" icon="add" title={formatMessage(addTitle)} onClick={onAdd}>
          {formatMessage(texts.add)}
        </Button>
      </div>
      {children}
    </section>
  );
}

/**
 * The list passes through two steps before it is drawn: the search narrows it, and the row limits
 * decide how much of it is shown until the user asks for more.
 */
const Participants = observer(function Participants({ form }: { form: FormView }) {
  const items = form.getParticipants();
  // The search looks at these three properties. The third item of the result isn't needed and is
  // skipped by the empty place between the commas.
  const [filter, setFilter, , showMore, shown, isAllShown] = useSearchableList({
    ...ROW_LIMITS,
    items,
    props: ['displayName', 'number', 'watermark'],
  });
  // No rows can mean two things, told apart by the unfiltered list: with 0 items the conference
  // has no participants, with 5 items and none shown the search found nothing. The number is the
  // key of a row, so it must be unique among participants.
  return (
    <>
      <div className="member-box__search">
        <SearchField
          placeholder={texts.searchParticipants}
          value={filter}
          disabled={items.length === 0}
          onChange={setFilter}
        />
      </div>
      <div className="member-box__rows">
        <VisibilityProvider onChangeVisibility={form.onChangeParticipantsVisibility}>
          {shown.length === 0 ? (
            <ListNote text={items.length === 0 ? texts.noParticipantsInConference : texts.noSearchMatches} />
          ) : (
            <List compact>
              {shown.map(({ number, displayName, status }) => (
                <RemovableRow
                  key={number}
                  {...{ number, displayName, status }}
                  removeText={texts.deleteParticipant}
                  onRemove={form.onDeleteParticipant}
                />
              ))}
            </List>
          )}
          <LoadMoreControl isShowMoreAvailable={!isAllShown} onShowMore={showMore} />
        </VisibilityProvider>
      </div>
    </>
  );
});

export const MembersColumn = observer(function MembersColumn({
  form,
  features: { AddParticipantsModal, AddModeratorsModal, ConferenceFormModerators },
}: {
  form: FormView;
  /**
   * These components are drawn without props, so they have to get their data and handlers from
   * elsewhere than this column.
   */
  features: MemberFeatures;
}) {
  // The two flags are checked separately, and a window is unmounted as soon as its flag is false,
  // losing any state of its own.
  return (
    <div className="conference-form__members">
      {form.hasAddParticipantsModalShown() && (
        <Dialog>
          <AddParticipantsModal />
        </Dialog>
      )}
      {form.hasAddModeratorsModalShown() && (
        <Dialog>
          <AddModeratorsModal />
        </Dialog>
      )}
      <MemberBox
        title={texts.participantsWithCount}
        count={form.getParticipantsCount()}
        addTitle={texts.addFromContacts}
        onAdd={form.onClickAddParticipants}
      >
        <Participants form={form} />
      </MemberBox>
      <MemberBox
        title={texts.moderatorsWithCount}
        count={form.getModeratorsCount()}
        addTitle={texts.addFromSubscribers}
        onAdd={form.onClickAddModerators}
      >
        <ConferenceFormModerators />
      </MemberBox>
    </div>
  );
});
