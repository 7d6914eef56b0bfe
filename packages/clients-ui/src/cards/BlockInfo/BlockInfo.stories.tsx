/*
 * Shows BlockInfo as a button, as mere information and disabled, and BlockInfoCall for an incoming
 * call.
 */
import { UserAvatar } from '../../people/UserAvatar/UserAvatar';
import { BlockInfoCall } from '../BlockInfoCall/BlockInfoCall';
import { BlockInfo } from './BlockInfo';

export const States = () => (
  <>
    <BlockInfo media={<UserAvatar>AL</UserAvatar>} title="Ann Lee" subtitle="00:12:40" />
    <BlockInfo interactive={false} title="Weekly meeting" subtitle="12 participants" />
    <BlockInfo disabled title="Nobody" subtitle="No call" />
  </>
);

/**
 * Draws BlockInfoCall, which unlike BlockInfo is no button and takes no handler.
 */
export const Call = () => (
  <BlockInfoCall
    media={
      <UserAvatar size="big" animating>
        AL
      </UserAvatar>
    }
    title="Ann Lee"
    subtitle="Incoming call"
  />
);
