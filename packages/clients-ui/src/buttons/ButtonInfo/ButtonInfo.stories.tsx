/*
 * Shows the wide info button in its states, and gathers the smaller buttons beside it for
 * comparison.
 */
import { ButtonBadge } from '../ButtonBadge/ButtonBadge';
import { ButtonCompact } from '../ButtonCompact/ButtonCompact';
import { ButtonMinimal } from '../ButtonMinimal/ButtonMinimal';
import { IconButtonLabel } from '../IconButtonLabel/IconButtonLabel';
import { ButtonInfo } from './ButtonInfo';

/**
 * Covers two lines, one line with a gray icon, a disabled button that gives its reason in the
 * second line, and a readonly one that only states something.
 */
export const Info = () => (
  <div style={{ display: 'grid', gap: 8, width: 320 }}>
    <ButtonInfo icon="video_call" secondaryText="Starts at once, for everybody you invite">
      Quick conference
    </ButtonInfo>
    <ButtonInfo icon="event" colorIcon="gray">
      Schedule
    </ButtonInfo>
    <ButtonInfo icon="event" disabled secondaryText="Not allowed">
      Schedule
    </ButtonInfo>
    <ButtonInfo readonly>No conferences today</ButtonInfo>
  </div>
);

/**
 * The second badge differs from the first by its active state and a tooltip.
 */
export const Small = () => (
  <>
    <ButtonBadge icon="filter_list">Online</ButtonBadge>
    <ButtonBadge icon="filter_list" active tooltip="New">
      Online
    </ButtonBadge>
    <ButtonCompact label="Got it" variant="primary" />
    <ButtonCompact label="Later" variant="secondary" />
    <ButtonMinimal>Forgot the password?</ButtonMinimal>
  </>
);

/**
 * The first two set a background colour, and the disabled one leaves it out.
 */
export const Labelled = () => (
  <>
    <IconButtonLabel icon="call" backgroundColor="green">
      Accept
    </IconButtonLabel>
    <IconButtonLabel icon="call_end" backgroundColor="red">
      Decline
    </IconButtonLabel>
    <IconButtonLabel icon="chat" disabled>
      Message
    </IconButtonLabel>
  </>
);
