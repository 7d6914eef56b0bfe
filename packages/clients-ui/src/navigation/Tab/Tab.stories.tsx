/*
 * Shows tabs in both looks of `TabBar` and in the plain `Tabs` row.
 */
import { Badge } from '../../cards/Badge/Badge';
import { Tab, TabBar, Tabs, TabSimple } from './Tab';

/**
 * Two bars share this one fragment. Elements only describe what to draw, so React mounts separate
 * tabs in each bar.
 */
const items = (
  <>
    <Tab active countBadge={<Badge size="small">12</Badge>}>
      all
    </Tab>
    <Tab icon="mic">speakers</Tab>
    <Tab disabled>spectators</Tab>
  </>
);

export const Bars = () => (
  <>
    <TabBar>{items}</TabBar>
    <TabBar variant="rounded">{items}</TabBar>
    <TabBar variant="rounded" isLabelCasePreserved>
      <TabSimple active>1080p</TabSimple>
      <TabSimple>auto</TabSimple>
    </TabBar>
  </>
);

export const Plain = () => (
  <Tabs>
    <TabSimple active icon="desktop_windows">
      Screens
    </TabSimple>
    <TabSimple icon="movie">Video file</TabSimple>
  </Tabs>
);
