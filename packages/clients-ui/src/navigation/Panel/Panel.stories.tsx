/*
 * Shows a panel laid out as a column of participants, with a heading and actions in one block and
 * a scrolling list in the next.
 */
import { AsideHeader } from '../../blocks/AsideHeader/AsideHeader';
import { Button } from '../../buttons/Button/Button';
import { List } from '../../lists/List/List';
import { ListItem } from '../../lists/ListItem/ListItem';
import { Panel, PanelActions, PanelActionsItem, PanelBlock } from './Panel';

/**
 * Each name is also the React key of its row, so no name may stand here twice.
 */
const NAMES = ['Ann Lee', 'Jan Dorn', 'Maria Kern', 'Ole Berg', 'Paula Weiss', 'Sami Niemi'];

/**
 * The box has a fixed height, which leaves the second block a limited rest to scroll in. The last
 * actions item has no children and so draws only its line.
 */
export const Blocks = () => (
  <div style={{ width: 320, height: 360 }}>
    <Panel>
      <PanelBlock>
        <AsideHeader>Participants</AsideHeader>
        <PanelActions>
          <PanelActionsItem>
            <Button size="small" icon="person_add">
              Invite
            </Button>
          </PanelActionsItem>
          <PanelActionsItem>
            <Button size="small" icon="mic_off">
              Mute all
            </Button>
          </PanelActionsItem>
          <PanelActionsItem divider />
        </PanelActions>
      </PanelBlock>
      <PanelBlock withScroll>
        <List>
          {NAMES.map((name) => (
            <ListItem key={name} onClick={() => {}}>
              {name}
            </ListItem>
          ))}
        </List>
      </PanelBlock>
    </Panel>
  </div>
);
