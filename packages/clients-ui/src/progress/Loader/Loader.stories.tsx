/*
 * Shows the loader over a text, in a box of fixed size.
 */
import { Text } from '../../text/Text/Text';
import { Loader, type LoaderProps, LoaderWrapper } from './Loader';

const Example = (props: LoaderProps) => (
  <LoaderWrapper width={320} height={80}>
    <Text>Rooms of the third floor</Text>
    <Loader active {...props} />
  </LoaderWrapper>
);

export const AtTheBottom = () => <Example align="bottom" />;
/**
 * Without `align` the bar takes its default place, the centre.
 */
export const OverTheContent = () => <Example backdrop />;
