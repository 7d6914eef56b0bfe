/*
 * Shows the tile in both background colors with a retry button, and once small and centered.
 */
import { Button } from '../../buttons/Button/Button';
import { Heading } from '../../text/Heading/Heading';
import { Text } from '../../text/Text/Text';
import { WidgetCard } from './WidgetCard';

/**
 * The const assertion keeps the literal types; as plain strings the entries wouldn't fit
 * backgroundColor.
 */
export const Colors = () =>
  (['dark', 'accent'] as const).map((color) => (
    <WidgetCard key={color} backgroundColor={color} actions={<Button raised>Retry</Button>}>
      <Heading>No connection</Heading>
      <Text color="hint">The server doesn’t answer</Text>
    </WidgetCard>
  ));

export const Centered = () => (
  <WidgetCard size="small" variant="centered">
    Connecting to the server
  </WidgetCard>
);
