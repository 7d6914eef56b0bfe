import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../testing';
import { type GroupTree, useGroupsOpenState, useSliceOnScroll } from './index';

test('a long list grows at its bottom, and is short again at its top', async () => {
  function List() {
    const { sliceOnScroll, slicingThreshold } = useSliceOnScroll({
      MIN_ITEMS_LIMIT: 5,
      ITEMS_PER_SCROLL: 4,
      BOTTOM_SCROLL_MARGIN: 10,
      THROTTLING_THRESHOLD: 50,
    });
    return (
      <ul style={{ height: 100, overflow: 'auto' }} onScroll={sliceOnScroll}>
        {Array.from({ length: slicingThreshold }, (_, index) => (
          <li key={index} style={{ height: 40 }} />
        ))}
      </ul>
    );
  }
  const { container } = mount(<List />);
  const list = container.firstElementChild!;
  const scrollTo = async (position: number, expectedItems: number) => {
    list.scrollTop = position;
    await expect.element(page.getByRole('listitem')).toHaveLength(expectedItems);
  };
  await scrollTo(list.scrollHeight, 9);
  await scrollTo(list.scrollHeight, 13);
  await scrollTo(0, 5);
});

test('the groups of a tree open one by one or all together', async () => {
  const clients = { uuid: 'clients' };
  const staff = { uuid: 'staff', groups: [{ uuid: 'sales', groups: [{ uuid: 'north' }] }] };

  function Tree({ groups }: { groups: GroupTree[] }) {
    const { isOpenAll, hasOpenedGroup, toggleGroup, toggleOpenAll } = useGroupsOpenState({ groups });
    return (
      <>
        <button type="button" aria-pressed={isOpenAll} onClick={toggleOpenAll}>
          all
        </button>
        {['staff', 'north', 'clients'].map((uuid) => (
          <button
            key={uuid}
            type="button"
            aria-pressed={hasOpenedGroup({ uuid })}
            onClick={() => toggleGroup({ uuid })}
          >
            {uuid}
          </button>
        ))}
      </>
    );
  }
  const { update } = mount(<Tree groups={[staff]} />);
  const click = (name: string) => page.getByRole('button', { name }).click();
  const expectOpen = (names: string[]) =>
    expect
      .poll(() =>
        page
          .getByRole('button', { pressed: true })
          .elements()
          .map(({ textContent }) => textContent),
      )
      .toEqual(names);

  await click('north');
  await expectOpen(['north']);
  await click('all');
  await expectOpen(['all', 'staff', 'north']);
  update(<Tree groups={[staff, clients]} />);
  await expectOpen(['staff', 'north']);
  await click('clients');
  await expectOpen(['all', 'staff', 'north', 'clients']);
  await click('all');
  await expectOpen([]);
});
