type GridSpan = 2 | 3 | 4 | 6 | 8 | 12;

export type GridCellSpans = {
  /** In columns, of the twelve that there are at most. */
  span?: GridSpan;
  /** For twelve columns, for eight and for four. */
  spanDesktop?: GridSpan;
  spanTablet?: GridSpan;
  spanPhone?: GridSpan;
};

/** The classes for those devices that have a span of their own. */
export function getDeviceClasses(cell: string, { spanDesktop, spanTablet, spanPhone }: GridCellSpans): string[] {
  const spans = { desktop: spanDesktop, tablet: spanTablet, phone: spanPhone };
  return Object.entries(spans).flatMap(([device, span]) => (span ? [`${cell}--span-${span}-${device}`] : []));
}
