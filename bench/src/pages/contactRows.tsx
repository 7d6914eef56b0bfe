/*
 * Measures how smoothly a growing list of 1000 contacts scrolls. `showContacts` mounts the list
 * and has to come first, since `timeScrolling` looks it up in the page. That times a page at rest
 * and then the scrolling with the same frame counter, so the two can be compared. `hideContacts`
 * unmounts the list shown last.
 */
import { ContactItem, type ContactStatus, useSliceOnScroll } from '@pelora/clients-ui';
import { createRoot } from 'react-dom/client';

const STATUSES: ContactStatus[] = ['registered', 'offline', 'inCall', 'dnd'];
const SLICING = { MIN_ITEMS_LIMIT: 30, ITEMS_PER_SCROLL: 20, BOTTOM_SCROLL_MARGIN: 400, THROTTLING_THRESHOLD: 50 };
const PIXELS_PER_FRAME = 100;

const contacts = Array.from({ length: 1000 }, (_, index) => ({
  id: `contact-${index}`,
  name: `Contact number ${index}`,
  number: String(1000 + index),
  status: STATUSES[index % STATUSES.length],
}));

const ignore = () => {};

function Contacts() {
  const { slicingThreshold, sliceOnScroll } = useSliceOnScroll(SLICING);
  return (
    <div id="contacts" style={{ height: 600, width: 340, overflow: 'auto' }} onScroll={sliceOnScroll}>
      {contacts.slice(0, slicingThreshold).map(({ id, ...contact }) => (
        <ContactItem key={id} dataUuid={id} {...contact} onClick={ignore} />
      ))}
    </div>
  );
}

const nextFrame = () => new Promise<number>(requestAnimationFrame);

let hide = () => {};

/** Shows the list anew, and comes back when it has been painted. */
async function showContacts() {
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(<Contacts />);
  hide = () => root.unmount();
  // React renders later than `render` returns, so the list is awaited frame by frame.
  while (!document.querySelector('#contacts')) await nextFrame();
  await nextFrame();
  await nextFrame();
}

/** Milliseconds a frame takes while `onFrame` wants more of them. */
async function timeFrames(onFrame: () => boolean): Promise<number> {
  const start = await nextFrame();
  let end = start;
  let frames = 0;
  while (onFrame()) {
    end = await nextFrame();
    frames += 1;
  }
  return (end - start) / frames;
}

/** The same for a page at rest, and while the list scrolls from its first contact to its last. */
async function timeScrolling() {
  let restingFrames = 120;
  // Counts 119 down to 0 and stops at -1, which makes 120 frames.
  const resting = await timeFrames(() => (restingFrames -= 1) >= 0);

  const list = document.querySelector('#contacts')!;
  const scrolling = await timeFrames(() => {
    const isAtEnd = list.scrollTop + list.clientHeight >= list.scrollHeight - 1;
    list.scrollBy(0, PIXELS_PER_FRAME);
    // The end moves away as scrolling adds rows, so reaching it isn't enough: all 1000 must be
    // there too. The pixel of tolerance above allows for fractional scroll positions.
    return !isAtEnd || list.childElementCount < contacts.length;
  });
  return { resting, scrolling };
}

Object.assign(globalThis, { showContacts, hideContacts: () => hide(), timeScrolling });
