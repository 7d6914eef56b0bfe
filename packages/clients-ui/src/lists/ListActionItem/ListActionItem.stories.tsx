/*
 * Shows three rows in a 340 px column: a clickable one with an icon button, one with a long text
 * and no handler, and a disabled one whose settings button is still rendered.
 */
import { ListAction, ListActionItem } from './ListActionItem';

/**
 * Does nothing, but its presence makes a row clickable, unless that row is disabled.
 */
const ignore = () => {};

export const Rows = () => (
  <div style={{ width: 340 }}>
    <ListAction>
      <ListActionItem
        icon="check"
        iconColor="green"
        tooltip="Connected"
        secondaryText="The server answers"
        iconAction="refresh"
        iconActionTitle="Check again"
        onClick={ignore}
      />
      <ListActionItem
        icon="priority_high"
        iconColor="orange"
        align="top"
        secondaryText="Packets arrive late. Others may hear you with gaps; a wired connection often helps."
        meta="240 ms"
      />
      <ListActionItem
        disabled
        icon="videocam"
        secondaryText="No camera"
        iconAction="settings"
        iconActionTitle="Camera settings"
        onClick={ignore}
      />
    </ListAction>
  </div>
);
