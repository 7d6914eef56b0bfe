/*
 * Stories that show the avatar in its colours, presences, sizes and calling state.
 */
import { Badge } from '../../cards/Badge/Badge';
import { AvatarColor } from './avatarColor';
import { type Presence, Status } from '../Status/Status';
import { UserAvatar } from './UserAvatar';

/**
 * Four of the nine values of `Presence`.
 */
const PRESENCES: Presence[] = ['online', 'inCall', 'dnd', 'offline'];

/**
 * The explicit colour wins over the one that "AL" would get, so every disc has the same text and a
 * different colour.
 */
export const Colors = () =>
  AvatarColor.map((color) => (
    <UserAvatar key={color} backgroundColor={color}>
      AL
    </UserAvatar>
  ));

/**
 * Both lists use the same keys, which don't clash because React compares keys within one array.
 * The second list shows the dots without a disc.
 */
export const Presences = () => (
  <>
    {PRESENCES.map((status) => (
      <UserAvatar key={status} status={status}>
        JD
      </UserAvatar>
    ))}
    {PRESENCES.map((status) => (
      <Status key={status} status={status} />
    ))}
  </>
);

/**
 * The first avatar has neither text nor icon, so it falls back to the account icon.
 */
export const Sizes = () => (
  <>
    <UserAvatar />
    <UserAvatar size="medium">ИП</UserAvatar>
    <UserAvatar size="big" badge={<Badge color="blue">2</Badge>}>
      AB
    </UserAvatar>
  </>
);

export const Calling = () => (
  <div style={{ padding: 32 }}>
    <UserAvatar size="big" animating>
      MK
    </UserAvatar>
  </div>
);
