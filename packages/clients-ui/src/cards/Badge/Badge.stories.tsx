/*
 * Shows Badge and Chip, one story each, in a choice of colors, sizes and shapes.
 */
import { Chip } from '../Chip/Chip';
import { Badge } from './Badge';

export const Badges = () => (
  <>
    <Badge>3</Badge>
    <Badge color="blue">12</Badge>
    <Badge color="light">99+</Badge>
    <Badge size="small">3</Badge>
    <Badge size="extra-small" square color="blue">
      med
    </Badge>
  </>
);

export const Chips = () => (
  <>
    <Chip color="grey">Spectator</Chip>
    <Chip color="blue">Moderator</Chip>
    <Chip color="dark-blue" isAccent>
      On air
    </Chip>
    <Chip color="dark-orange" size="small" isRound>
      Beta
    </Chip>
  </>
);
