/*
 * Mounts Layout in a box of a given size with plain texts for its parts, then checks when the bars
 * are gone and how wide the side column gets.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { Layout, type LayoutProps } from './Layout';

const Example = ({ width = 1000, ...props }: Partial<LayoutProps> & { width?: number }) => (
  <div style={{ width, height: 500 }}>
    <Layout
      isActiveAside
      footerWorkspace
      renderNav={() => null}
      renderAside={() => 'Contacts'}
      renderWorkspace={() => 'Video'}
      renderWorkspaceTop={() => 'Header'}
      renderWorkspaceBottom={() => null}
      renderWorkspaceFloatContent={() => null}
      renderFooter={() => 'Controls'}
      {...props}
    />
  </div>
);

test('the smallest window has no bars, whatever wants to keep them', async () => {
  const { update } = mount(<Example compact forceShownFloatPanel />);
  await expect.element(page.getByText('Header')).toBeVisible();
  await expect.element(page.getByText('Controls')).toBeVisible();
  update(<Example superCompact forceShownFloatPanel />);
  await expect.element(page.getByText('Header')).not.toBeInTheDocument();
  // The header was unmounted, but the footer has `isNotUnmount`, so it stays in the document and
  // is only out of sight.
  await expect.element(page.getByText('Controls')).not.toBeVisible();
});

test('the side column is as wide as the user makes it', async () => {
  const onChangeWidthAside = vi.fn();
  mount(<Example initialWidthAside={320} onChangeWidthAside={onChangeWidthAside} />);
  const getWidth = () => page.getByText('Contacts').element().getBoundingClientRect().width;
  expect(getWidth()).toBe(320);
  // The navigation renders null and the other parts are text, so the drag handle's button is the
  // only one.
  const button = page.getByRole('button');
  await button.click();
  // The column starts at 320, above its minimum, so the first click shrinks it to 296 and the next
  // enlarges it to 500. The starting width itself isn't reported.
  await expect.poll(getWidth).toBe(296);
  await button.click();
  await expect.poll(getWidth).toBe(500);
  expect(onChangeWidthAside.mock.calls).toEqual([[296], [500]]);
});

test('on a phone the side column ends where the screen does', () => {
  mount(<Example width={260} />);
  // The column may be narrower than its minimum of 296 here: 260 less the border leaves 259.
  const border = 1;
  expect(page.getByText('Contacts').element().getBoundingClientRect().width).toBe(260 - border);
});
