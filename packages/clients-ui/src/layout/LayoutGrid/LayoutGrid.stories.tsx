/*
 * Shows the same responsive widgets in a wide and in a narrow box, and a form grid whose cells
 * keep to twelve columns.
 */
import { LayoutGrid, LayoutGridCell, LayoutGridInner } from './LayoutGrid';
import { ResponsiveGrid, ResponsiveGridCell } from './ResponsiveGrid';

const Tile = ({ children }: { children: string }) => (
  <div style={{ padding: 12, borderRadius: 10, background: 'var(--ui-sys-color-hover)' }}>{children}</div>
);

/**
 * Six of twelve columns and four of eight are both half a row, while four of four fill it.
 */
const widgets = (
  <ResponsiveGrid hasIndent={false}>
    {['Today', 'Last calls', 'Streams', 'Contacts'].map((name) => (
      <ResponsiveGridCell key={name} spanDesktop={6} spanTablet={4} spanPhone={4}>
        <Tile>{name}</Tile>
      </ResponsiveGridCell>
    ))}
  </ResponsiveGrid>
);

export const Widgets = () => (
  <>
    <div style={{ width: 560 }}>{widgets}</div>
    <div style={{ width: 240 }}>{widgets}</div>
  </>
);

/**
 * The spans make two full rows: 12 alone, then 8 + 4 = 12.
 */
export const Form = () => (
  <div style={{ width: 460 }}>
    <LayoutGrid>
      <LayoutGridInner noresponse>
        <LayoutGridCell span={12}>
          <Tile>12</Tile>
        </LayoutGridCell>
        <LayoutGridCell span={8}>
          <Tile>8</Tile>
        </LayoutGridCell>
        <LayoutGridCell span={4}>
          <Tile>4</Tile>
        </LayoutGridCell>
      </LayoutGridInner>
    </LayoutGrid>
  </div>
);
