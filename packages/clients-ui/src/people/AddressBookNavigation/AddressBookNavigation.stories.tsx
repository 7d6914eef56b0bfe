/*
 * Shows the navigation at different places in the history, and the bar of bottom actions with its
 * border. No handlers are passed, so the buttons lead nowhere.
 */
import { IconButton } from '../../buttons/IconButton/IconButton';
import { AddressBookBottomActions } from './AddressBookBottomActions';
import { AddressBookNavigation } from './AddressBookNavigation';

const more = <IconButton icon="more_horiz" title="Groups above" size="small" />;

/**
 * From the top: all three buttons disabled, only forward disabled, and all enabled with a long
 * name beside a parent list.
 */
export const Positions = () => (
  <div style={{ width: 340 }}>
    <AddressBookNavigation isNotExistPrevious isNotExistForward />
    <AddressBookNavigation isNotExistForward rootGroupName="Sales" />
    <AddressBookNavigation rootGroupName="Research and development of everything" parentList={more} />
  </div>
);

export const BottomActions = () => (
  <div style={{ width: 340 }}>
    <AddressBookBottomActions bottomBorder>
      <IconButton icon="groups" title="All contacts" size="medium" />
      <IconButton icon="unfold_more" title="Open all folders" size="medium" />
    </AddressBookBottomActions>
  </div>
);
