/*
 * Shows the figures of a call in a scrolling area, with a checkbox below that switches between the
 * compact and the full view. Both views get the same props, so the switch changes what is listed
 * and not what is measured.
 */
import './CallStatisticsContent.css';

import { CheckboxField, IndentationContainer, ScrollContent } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { useState } from 'react';

import { useMessages } from '../../shared';
import { CallStatisticsCompactView, CallStatisticsView, type CallStatisticsViewProps } from './views';

/** The live figures of a call. It opens compact each time. */
export function CallStatisticsContent(props: CallStatisticsViewProps) {
  const formatMessage = useMessages();
  // The choice lives in this component alone and is gone once it unmounts. Switching exchanges one
  // view component for another, so the blocks are mounted anew.
  const [isExpanded, setIsExpanded] = useState(false);
  return (
    <div className="call-statistics">
      <div className="call-statistics__figures">
        <ScrollContent>
          {/* Nothing in it takes the focus, and the keyboard has to scroll it. */}
          <div role="group" aria-label={formatMessage(texts.statistics)} tabIndex={0}>
            <IndentationContainer>
              {isExpanded ? <CallStatisticsView {...props} /> : <CallStatisticsCompactView {...props} />}
            </IndentationContainer>
          </div>
        </ScrollContent>
      </div>
      <div className="call-statistics__footer">
        <IndentationContainer top={false} bottom={false}>
          <CheckboxField
            name="showExpandedStats"
            label={formatMessage(texts.showAllStatistics)}
            checked={isExpanded}
            onChange={setIsExpanded}
          />
        </IndentationContainer>
      </div>
    </div>
  );
}
