/*
 * Shows the button in its colours, looks, sizes and states. Most of the looks go through one
 * helper that repeats a button for each listed colour.
 */
import { Button, type ButtonProps } from './Button';

/**
 * Undefined stands for a button without a colour. "light" is left out because it has its own story
 * on a dark ground.
 */
const COLORS: ButtonProps['color'][] = [undefined, 'blue', 'red', 'gray', 'dark-gray'];
const SIZES: ButtonProps['size'][] = ['smallest', 'small', 'medium', 'big', 'wide'];

/** The same button in each colour. */
function Colors(props: ButtonProps) {
  // Each button is labelled with its colour, and the one without a colour takes the children:
  // Cancel, blue, red, gray, dark-gray.
  return COLORS.map((color) => (
    <Button key={color ?? ''} {...props} color={color}>
      {color ?? props.children}
    </Button>
  ));
}

export const Plain = () => <Colors>Cancel</Colors>;
export const Raised = () => <Colors raised>Save</Colors>;
export const Outlined = () => <Colors outlined>Details</Colors>;
export const Unelevated = () => <Colors unelevated>Show more</Colors>;

export const OnVideo = () => (
  <div style={{ display: 'flex', gap: 16, padding: 8, borderRadius: 10, background: '#000' }}>
    <Button color="light">Back</Button>
    <Button color="light" outlined>
      Details
    </Button>
    <Button color="light" raised>
      Join
    </Button>
  </div>
);

export const Sizes = () =>
  SIZES.map((size) => (
    <Button key={size} raised rounded size={size}>
      {size}
    </Button>
  ));

/**
 * Disabled appears once for each look, since each can style that state differently.
 */
export const States = () => (
  <>
    <Button active>Chosen</Button>
    <Button disabled>Disabled</Button>
    <Button raised disabled>
      Disabled
    </Button>
    <Button unelevated disabled>
      Disabled
    </Button>
    <Button outlined disabled>
      Disabled
    </Button>
    <Button raised tooltip="Starts at once" positionTooltip="top">
      With a tooltip
    </Button>
  </>
);

/**
 * Covers an icon with text, an icon alone with a title to explain it, and an icon with two lines
 * of text.
 */
export const WithIcon = () => (
  <>
    <Button icon="add">Add</Button>
    <Button raised icon="call_end" color="red" title="Leave" />
    <Button raised size="big" icon="videocam" secondaryText="The microphone stays off">
      Start with video
    </Button>
  </>
);
