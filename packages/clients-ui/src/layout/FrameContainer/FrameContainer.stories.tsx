/*
 * Shows FrameContainer around a short list of calls, and the vertical divider in a flex row. The
 * list brings its own padding, as FrameContainer puts no element of its own around its children.
 */
import { DoubleParagraph } from '../../text/DoubleParagraph/DoubleParagraph';
import { TitleOverline } from '../../text/TitleOverline/TitleOverline';
import { Divider, VerticalDivider } from '../Divider/Divider';
import { FrameContainer } from './FrameContainer';

export const Frame = () => (
  <div style={{ width: 340 }}>
    <FrameContainer header="Last calls">
      <TitleOverline>Today</TitleOverline>
      <div style={{ padding: '0 16px 16px' }}>
        <DoubleParagraph header="Ann Lee" subheader="10:45" />
        <Divider padding />
        <DoubleParagraph header="Jan Dorn" subheader="9:30" />
      </div>
    </FrameContainer>
  </div>
);

export const Row = () => (
  <div style={{ display: 'flex' }}>
    Participants
    <VerticalDivider isPadding />
    12
  </div>
);
