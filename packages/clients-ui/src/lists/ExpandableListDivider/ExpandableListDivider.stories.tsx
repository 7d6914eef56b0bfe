/*
 * Shows the section in a 240 px column in three states: active, active with an accent and a button
 * at its end, and inactive, which starts folded and can't be opened.
 */
import { IconButton } from '../../buttons/IconButton/IconButton';
import { ExpandableListDivider, type ExpandableListDividerProps } from './ExpandableListDivider';

const Example = (props: ExpandableListDividerProps) => (
  <div style={{ alignSelf: 'start', width: 240 }}>
    <ExpandableListDivider {...props}>
      <div style={{ padding: '8px 16px' }}>Ann Lee</div>
    </ExpandableListDivider>
  </div>
);

export const States = () => (
  <>
    <Example title="Favourites (1)" active />
    <Example
      title="In the conference (1)"
      active
      accent
      actions={<IconButton icon="more_vert" size="small" title="More" />}
    />
    <Example title="Invited (0)" />
  </>
);
