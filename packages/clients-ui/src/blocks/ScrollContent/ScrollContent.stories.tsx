/*
 * Shows the scrolling block with its two options, and the simpler wrapper with a header that
 * stays.
 */
import { Button } from '../../buttons/Button/Button';
import { ScrollWrapper } from '../ScrollWrapper/ScrollWrapper';
import { ScrollContent, type ScrollContentProps } from './ScrollContent';

/**
 * Eleven gaps of 8 pixels take 88 of the 160, which leaves about 6 for each button, so the list
 * overflows.
 */
const rooms = Array.from({ length: 12 }, (_, index) => <Button key={index}>{`Room ${index + 1}`}</Button>);

const Example = (props: ScrollContentProps) => (
  <div style={{ width: 200, height: 160 }}>
    <ScrollContent {...props}>
      <div style={{ display: 'grid', gap: 8 }}>{rooms}</div>
    </ScrollContent>
  </div>
);

export const Plain = () => <Example overflowXHidden />;
export const HiddenBar = () => <Example isScrollbarAutoHidden />;

export const WithHeader = () => (
  <ScrollWrapper header="Rooms" height={160}>
    <div style={{ display: 'grid', gap: 8, width: 200 }}>{rooms}</div>
  </ScrollWrapper>
);
