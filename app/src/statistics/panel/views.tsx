/*
 * Lays out the statistics as columns of blocks: what is sent, what is received and, in the full
 * view, details of the connection. Both exported views render the same two columns and differ in
 * isExpanded, which lengthens the main blocks and adds those for codecs and other details. The
 * columns pick records from the store and pass them on, and the blocks read the figures.
 */
import { LayoutGrid, LayoutGridInner } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import type { CallStatisticsStore } from '../model/CallStatistics';
import { StatisticsBlock as Block, StatisticsColumn as Column } from './StatisticsBlock';

export type CallStatisticsViewProps = {
  store: CallStatisticsStore;
  /**
   * Both conditions are functions and are called while a column renders, so the observing column
   * follows the observable state they read.
   */
  hasActiveShare: () => boolean;
  hasContentedStream: () => boolean;
};

type ColumnProps = CallStatisticsViewProps & { isExpanded: boolean };
type Sender = CallStatisticsStore['outbound']['audio' | 'video'];

/**
 * It isn't an observer itself: it hands over the records, and each block observes what it reads
 * from its own. The blocks leave out isExpanded and so list all stored fields.
 */
function SenderDetails({ name, sender }: { name: string; sender: Sender }) {
  return (
    <>
      <Block title={`${name} media source`} kind="description" record={sender.mediaSource} />
      <Block title={`${name} codec`} kind="description" record={sender.codec} />
      <Block title={`${name} remote inbound rtp`} kind="remoteInbound" record={sender.remoteInboundRtp} />
    </>
  );
}

const OutboundColumn = observer(function OutboundColumn({ store, hasActiveShare, isExpanded }: ColumnProps) {
  const formatMessage = useMessages();
  const { audio, video, secondVideo } = store.outbound;
  // The kind follows from which sender was passed, by identity, so audio has to be the very object
  // taken from the store above. Both videos get outboundVideo, which adds the resolution.
  const blocks = (title: string, name: string, sender: Sender) => (
    <>
      <Block
        title={title}
        kind={sender === audio ? 'outboundAudio' : 'outboundVideo'}
        record={sender.outboundRtp}
        isExpanded={isExpanded}
      />
      {isExpanded && <SenderDetails name={name} sender={sender} />}
    </>
  );
  // A sent video without a content type is titled as the user's. The second video appears only
  // during an active share, whatever its record still holds.
  return (
    <Column title={texts.outboundStatistic}>
      {blocks(formatMessage(texts.audio, { type: 'user' }), 'Audio', audio)}
      {blocks(formatMessage(texts.video, { type: video.outboundRtp.contentType || 'user' }), 'Video', video)}
      {hasActiveShare() && blocks(formatMessage(texts.video, { type: 'share' }), 'Second video', secondVideo)}
    </Column>
  );
});

/**
 * The synchronization items are read from the store in this column's own render, not inside the
 * blocks. It therefore has to be an observer to notice when one is exchanged for another.
 */
const InboundColumn = observer(function InboundColumn({ store, hasContentedStream, isExpanded }: ColumnProps) {
  const formatMessage = useMessages();
  const { inbound } = store;
  // The second video is the contented stream and has no synchronization block. The delta belongs
  // to the inbound side as a whole, so it is taken from inbound and not from one of these three.
  const { audio, video, secondVideo } = inbound;
  return (
    <Column title={texts.inboundStatistic}>
      <Block
        title={formatMessage(texts.audio, { type: 'main' })}
        kind="inboundAudio"
        record={audio.inboundRtp}
        isExpanded={isExpanded}
      />
      {isExpanded && (
        <>
          <Block title="Audio codec" kind="description" record={audio.codec} />
          <Block title="Audio remote outbound rtp" kind="remoteOutbound" record={audio.remoteOutboundRtp} />
          <Block
            title="Audio | Synchronization sources"
            kind="synchronization"
            record={audio.synchronizationSources.item}
          />
        </>
      )}
      <Block
        title={formatMessage(texts.video, { type: 'main' })}
        kind="inboundVideo"
        record={video.inboundRtp}
        isExpanded={isExpanded}
      />
      {isExpanded && (
        <>
          <Block title="Video codec" kind="description" record={video.codec} />
          <Block
            title="Video | Synchronization sources"
            kind="synchronization"
            record={video.synchronizationSources.item}
          />
          <Block title="Delta | Synchronization sources" kind="synchronization" record={inbound.statisticsDelta} />
        </>
      )}
      {hasContentedStream() && (
        <>
          <Block
            title={formatMessage(texts.video, { type: 'contented' })}
            kind="inboundVideo"
            record={secondVideo.inboundRtp}
            isExpanded={isExpanded}
          />
          {isExpanded && <Block title="Second video codec" kind="description" record={secondVideo.codec} />}
        </>
      )}
    </Column>
  );
});

/**
 * Neither column shows codec, remote or synchronization blocks here, and the third column is
 * absent.
 */
export function CallStatisticsCompactView(props: CallStatisticsViewProps) {
  return (
    <LayoutGrid>
      <LayoutGridInner>
        <OutboundColumn {...props} isExpanded={false} />
        <InboundColumn {...props} isExpanded={false} />
      </LayoutGridInner>
    </LayoutGrid>
  );
}

export function CallStatisticsView(props: CallStatisticsViewProps) {
  // The blocks of the third column use the default isExpanded. Those without a report yet render
  // nothing, so the column can consist of its heading alone.
  const { additional } = props.store;
  return (
    <LayoutGrid>
      <LayoutGridInner>
        <OutboundColumn {...props} isExpanded />
        <InboundColumn {...props} isExpanded />
        <Column title={texts.additionalInformation}>
          <Block title="Candidate pair" kind="transport" record={additional.candidatePair} />
          <Block title="Certificate" kind="description" record={additional.certificate} />
          <Block title="Transport" kind="transport" record={additional.transport} />
          <Block title="Local candidate" kind="description" record={additional.localCandidate} />
          <Block title="Remote candidate" kind="description" record={additional.remoteCandidate} />
        </Column>
      </LayoutGridInner>
    </LayoutGrid>
  );
}
