/*
 * Builds the "more" menu at the end of a conference row. Moderators and participants get different
 * first items, while copying the link and inviting by mail are common to both. Most items close
 * the menu and then run their action on the entry of the row. Copying keeps the menu open until it
 * has succeeded, so that its progress can be seen.
 */
import { CircularProgress, Icon, IconButton, List, ListItem, Menu, useLabels } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { useState } from 'react';

import { CopiedTooltip, useCopyAndShowTooltip } from '../../invitations';
import { useMessages } from '../../shared';
import type { ConferenceEntry } from '../contracts';
import { isPendingScheduled } from './conferenceEntries';
import type { RowProps } from './useRowActions';

type RoleItem = {
  icon: string;
  /**
   * Names the translation and is the React key of the item too, so a text may occur just once in a
   * menu.
   */
  text: 'editConference' | 'cancelConference' | 'conferenceDetails';
  isDangerous?: boolean;
  run: (entry: ConferenceEntry) => void;
};

function ActionsToggleMenu({ entry, actions, roleItems }: RowProps & { roleItems: RoleItem[] }) {
  const formatMessage = useMessages();
  const labels = useLabels();
  const [isOpen, setIsOpen] = useState(false);
  const [isCopying, setIsCopying] = useState(false);
  // The menu closes when the link has been copied; if copyLink rejects, this step is skipped and
  // the menu stays open. The remaining fields are the props of the tooltip around the menu.
  const { copyAndShow, ...copied } = useCopyAndShowTooltip(() => actions.copyLink(entry).then(() => setIsOpen(false)));

  const choose = (run: RoleItem['run']) => {
    // Closed first, so the menu is not left open beside whatever the action opens.
    setIsOpen(false);
    run(entry);
  };
  const copyLink = () => {
    // Disables the item and turns its icon into a spinner, which prevents a second copy during the
    // first. It is reset after a failure as well.
    setIsCopying(true);
    void copyAndShow().finally(() => setIsCopying(false));
  };

  return (
    <CopiedTooltip placement="bottom-end" {...copied}>
      <Menu
        isFlip
        placement="bottom-end"
        parentOpen={isOpen}
        setParentOpen={setIsOpen}
        renderAnchor={({ isActive, toggle }) => (
          <IconButton
            size="medium"
            icon="more_vert"
            title={labels.actions}
            active={isActive}
            blurAfterClick={false}
            onClick={toggle}
          />
        )}
      >
        <List>
          {roleItems.map(({ icon, text, isDangerous, run }) => (
            <ListItem
              key={text}
              variant="popup"
              graphic={<Icon icon={icon} color={isDangerous ? 'error' : undefined} />}
              onClick={() => choose(run)}
            >
              {formatMessage(texts[text])}
            </ListItem>
          ))}
          <ListItem
            dividerTop
            variant="popup"
            disabled={isCopying}
            graphic={isCopying ? <CircularProgress active size="small" /> : <Icon icon="link" />}
            onClick={copyLink}
          >
            {formatMessage(texts.copyConnectionLink)}
          </ListItem>
          <ListItem variant="popup" graphic={<Icon icon="mail" />} onClick={() => choose(actions.inviteByEmail)}>
            {formatMessage(texts.inviteToConferenceByEmail)}
          </ListItem>
        </List>
      </Menu>
    </CopiedTooltip>
  );
}

export function ModeratorConferenceMenu(row: RowProps) {
  const settings: RoleItem = { icon: 'tune', text: 'editConference', run: row.actions.openSettings };
  const cancel: RoleItem = { icon: 'event_busy', text: 'cancelConference', isDangerous: true, run: row.actions.cancel };
  // Cancelling is offered while a temporary conference has schedules and is not active. Once it is
  // active, or if it is permanent, the settings alone remain.
  return <ActionsToggleMenu {...row} roleItems={isPendingScheduled(row.entry) ? [settings, cancel] : [settings]} />;
}

export function ParticipantConferenceMenu(row: RowProps) {
  const details: RoleItem = { icon: 'info', text: 'conferenceDetails', run: row.actions.openDetails };
  return <ActionsToggleMenu {...row} roleItems={[details]} />;
}
