/*
 * Shows cards in a responsive list: one with a tooltip and text, one with an action beside its
 * button, an active and a disabled one. No card has a click handler here.
 */
import { IconButton } from '../../buttons/IconButton/IconButton';
import { Icon } from '../../icons/Icon/Icon';
import { Card } from './Card';
import { CardList } from './CardList';

export const List = () => (
  <CardList responsiveItems>
    <Card title="Weekly meeting" media={<Icon icon="groups" />} tooltip="Every Monday">
      10:30, 12 participants
    </Card>
    <Card
      variant="flat"
      title="Release planning"
      actions={<IconButton icon="more_vert" title="More" size="medium" />}
    />
    <Card variant="flat" active title="Chosen" media={<Icon icon="dark_mode" />} />
    <Card variant="flat" disabled title="Not available" media={<Icon icon="lock" />} />
  </CardList>
);
