/*
 * Shows groups of settings switches in a column 420 pixels wide, all driven by a single boolean.
 */
import { useState } from 'react';

import { Text } from '../../text/Text/Text';
import { SettingsToggleGroups } from './SettingsToggleGroups';

export const Groups = () => {
  const [isActive, onChange] = useState(true);
  // All three items get this same object, so turning either enabled switch also moves the disabled
  // one.
  const state = { isActive, onChange };
  const items = [
    { id: 'missed', title: 'Missed calls', description: 'Also while you are in a call', helpLabel: 'Help', state },
    { id: 'chat', title: 'Messages in the chat of a conference', state },
    { id: 'hands', title: 'Raised hands', isDisabled: true, state },
  ];
  // The third group has neither items nor content, so nothing appears for it.
  return (
    <div style={{ width: 420 }}>
      <SettingsToggleGroups
        groups={[
          { id: 'a', title: 'Notifications', description: 'In the corner of the screen', helpLabel: 'Help', items },
          { id: 'b', items: [], content: <Text>There are no other sounds</Text> },
          { id: 'c', items: [] },
        ]}
      />
    </div>
  );
};
