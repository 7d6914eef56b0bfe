/*
 * Checks when `Modal` animates its size, by spying on `animate` of the dialog's body.
 */
import { expect, test, vi } from 'vitest';

import { mount } from '../../testing';
import { Modal, type ModalProps } from './Modal';

const Example = ({ lines, ...props }: ModalProps & { lines: number }) => (
  <Modal height="adaptive" {...props}>
    <div style={{ height: 20 * lines }} />
  </Modal>
);

// A line is 20px high. From 2 to 4 lines the key stays "a"; with "b" the size stays 80px; only "c"
// with 8 lines changes both, from 80px to 160px.
test('an adaptive dialog grows to its new content only when its key and its size have changed', () => {
  const { container, update } = mount(<Example lines={2} sizeTransitionKey="a" />);
  const animate = vi.spyOn(container.querySelector('.modal__body')!, 'animate');
  update(<Example lines={4} sizeTransitionKey="a" />);
  update(<Example lines={4} sizeTransitionKey="b" />);
  expect(animate).not.toHaveBeenCalled();
  update(<Example lines={8} sizeTransitionKey="c" />);
  expect(animate.mock.calls).toEqual([
    [[expect.objectContaining({ height: '80px' }), expect.objectContaining({ height: '160px' })], expect.anything()],
  ]);
});
