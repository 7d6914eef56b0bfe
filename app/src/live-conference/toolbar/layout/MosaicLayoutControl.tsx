/*
 * Shows the button and the menu with which a moderator picks the conference layout. The control
 * builds the ports and the store from its sources and gives them to a presenter; the menu draws
 * what the presenter reports and sends choices back to it. The selected and the loading layout are
 * separate values, so the old choice can keep its mark while the new one is pending.
 */
import { CircularProgress, Icon, IconButton, List, ListItem, Menu } from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useMemo, useState } from 'react';

import { useMessages } from '../../../shared';
import { TOUR_TEST_IDS } from '../../../test-ids';
import type { ToolbarKind } from '../../contracts';
import { createMosaicLayoutStore } from './createMosaicLayoutStore';
import { type MosaicLayoutKind, MosaicLayoutPresenter, type OfferedLayout } from './MosaicLayoutPresenter';
import { createMosaicLayoutCoreApi, createMosaicLayoutServerApi, type LayoutSources } from './ports';

/**
 * The plain automatic layout can't be chosen here, but it can be the current one, so it has an
 * icon below and no entry in this list.
 */
const OFFERED: OfferedLayout[] = ['autoFocus', 'autoEqual', 'lecturer'];
const ICONS: Record<MosaicLayoutKind, string> = {
  autoFocus: 'auto-focus',
  autoEqual: 'gallery',
  lecturer: 'lecturer',
  auto: 'hdr_auto',
};

const { layoutButton, layoutList } = TOUR_TEST_IDS.liveConference;

const LayoutMenu = observer(function LayoutMenu({
  kind,
  getSelectedLayout,
  getLoadingLayout,
  chooseLayout,
}: ReturnType<MosaicLayoutPresenter['createPropsView']> & { kind: ToolbarKind }) {
  const formatMessage = useMessages();
  // Covers the whole wait for a choice. It keeps the menu from closing and stands apart from the
  // loading layout, which the presenter reports.
  const [isAsking, setIsAsking] = useState(false);
  const selected = getSelectedLayout();
  const loading = getLoadingLayout();

  const choose = async (layout: OfferedLayout) => {
    // A second click during the wait is ignored, so two choices don't overlap.
    if (isAsking) return;
    setIsAsking(true);
    await chooseLayout(layout);
    setIsAsking(false);
  };
  const markOf = (layout: OfferedLayout) => {
    // Loading is checked first, so a layout that is both loading and selected shows the progress
    // and not the tick.
    if (layout === loading) return <CircularProgress active size="small" />;
    return layout === selected && <Icon icon="done" size="lessened" color="primary" />;
  };

  return (
    <Menu
      placement="bottom-start"
      offsetAlong={30}
      position="static"
      zoom="normal"
      canClose={!isAsking}
      testid={layoutList[kind]}
      renderAnchor={({ isActive, toggle }) => (
        <IconButton
          size="medium-small"
          icon={ICONS[selected]}
          active={isActive}
          title={formatMessage(isActive ? texts.closeLayoutList : texts.openLayoutList)}
          testid={layoutButton[kind]}
          onClick={toggle}
        />
      )}
    >
      <List dense compact>
        {OFFERED.map((layout) => (
          <ListItem
            key={layout}
            graphic={<span className="moderator-toolbar__mark">{markOf(layout)}</span>}
            meta={<Icon icon={ICONS[layout]} />}
            selected={layout === selected}
            disabled={loading !== undefined}
            onClick={() => void choose(layout)}
          >
            {formatMessage(texts[layout])}
          </ListItem>
        ))}
      </List>
    </Menu>
  );
});

/** Chooses the layout that everybody in the conference sees. */
export function MosaicLayoutControl({ sources, kind }: { sources: LayoutSources; kind: ToolbarKind }) {
  // The store and the presenter must share one core port, so both are made together. They last as
  // long as the sources object stays the same; a new one on each render would throw the pending
  // state away.
  const inputs = useMemo(() => {
    const coreApi = createMosaicLayoutCoreApi(sources);
    return { coreApi, store: createMosaicLayoutStore({ coreApi, serverApi: createMosaicLayoutServerApi(sources) }) };
  }, [sources]);
  const view = usePropsView(MosaicLayoutPresenter, inputs);
  return <LayoutMenu {...view} kind={kind} />;
}
