/*
 * Draws one titled column of the statistics and the blocks within it. A block asks listRows which
 * fields of its record to show and gives each a translated label where there is one. It observes
 * the record, so new reports redraw that block by themselves.
 */
import { Heading, LayoutGridCell, List, ListItem } from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { useMessages } from '../../shared';
import { type BlockKind, listRows } from './listRows';

/** All other fields go by the name that the standard gives them. */
const FIELD_TEXTS: Partial<Record<string, MessageDescriptor>> = {
  bytesReceived: texts.bytesReceivedStatistic,
  packetsReceived: texts.packetsReceivedStatistic,
  bytesSent: texts.bytesSentStatistic,
  packetsLost: texts.packetsLostStatistic,
  packetsSent: texts.packetsSentStatistic,
  percentagePacketsLost: texts.percentagePacketsLostStatistic,
  percentagePacketsLostRecent: texts.percentagePacketsLostRecentStatistic,
  bitrate: texts.bitrateStatistic,
  resolution: texts.resolutionStatistic,
  durationTime: texts.durationTimeStatistic,
};

export function StatisticsColumn({ title, children }: { title: MessageDescriptor; children: ReactNode }) {
  // The same text is the visible heading and the accessible name of the section.
  const text = useMessages()(title);
  return (
    <LayoutGridCell span={12}>
      <section aria-label={text}>
        <Heading type="headline6">{text}</Heading>
        {children}
      </section>
    </LayoutGridCell>
  );
}

type StatisticsBlockProps = {
  title: string;
  kind: BlockKind;
  /** One whose timestamp is 0 has had no report yet. */
  record: { timestamp?: number } | undefined;
  /**
   * Blocks that leave this out list all their stored plain fields.
   */
  isExpanded?: boolean;
};

export const StatisticsBlock = observer(function StatisticsBlock({
  title,
  kind,
  record,
  isExpanded = true,
}: StatisticsBlockProps) {
  const formatMessage = useMessages();
  // The timestamp is read while observing, so the block appears with the first report and goes
  // when a reset brings back 0. Synchronization items have no such default, so they are shown
  // regardless, if need be as a heading without rows.
  if (!record || (record.timestamp === 0 && kind !== 'synchronization')) return null;
  return (
    <div role="group" aria-label={title} className="call-statistics__block">
      <Heading type="subtitle1" indented>
        {title}
      </Heading>
      <List compact>
        {listRows(record, kind, isExpanded).map(({ name, value }) => (
          <ListItem key={name} readonly variant="statistics" secondaryText={value}>
            {FIELD_TEXTS[name] ? formatMessage(FIELD_TEXTS[name]) : name}
          </ListItem>
        ))}
      </List>
    </div>
  );
});
