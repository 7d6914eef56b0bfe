/** A picture as video codecs take it (I420): brightness in full size, then both colours at half of it. */
export interface Frame {
  readonly width: number;
  readonly height: number;
  readonly data: Uint8Array;
}

/** Even numbers only, since four points share one colour. */
export interface Area {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** Brightness from 16 to 235, then blue and red difference around 128. */
export type Colour = readonly [number, number, number];

export function createFrame(width: number, height: number): Frame {
  return { width, height, data: new Uint8Array((width * height * 3) / 2) };
}

/** The three layers of a frame: where each starts, how long its rows are, and how many points share one of its values. */
function listLayers({ width, height }: Frame) {
  const half = (width + 1) >> 1;
  const colours = width * height;
  return [
    { start: 0, row: width, shared: 1 },
    { start: colours, row: half, shared: 2 },
    { start: colours + half * ((height + 1) >> 1), row: half, shared: 2 },
  ] as const;
}

export function fillArea(frame: Frame, { left, top, width, height }: Area, colour: Colour): void {
  listLayers(frame).forEach(({ start, row, shared }, layer) => {
    for (let y = top / shared; y < (top + height) / shared; y += 1) {
      const from = start + y * row + left / shared;
      frame.data.fill(colour[layer]!, from, from + width / shared);
    }
  });
}

/** Draws `source` over the whole area. What doesn't fit its shape is cut off on both sides. */
export function drawFrame(target: Frame, area: Area, source: Frame): void {
  const scale = Math.min(source.width / area.width, source.height / area.height);
  const cutLeft = (source.width - area.width * scale) / 2;
  const cutTop = (source.height - area.height * scale) / 2;
  const targetLayers = listLayers(target);
  listLayers(source).forEach(({ start, row, shared }, layer) => {
    const into = targetLayers[layer]!;
    const width = area.width / shared;
    const columns = Uint16Array.from({ length: width }, (_, x) => cutLeft / shared + (x + 0.5) * scale);
    let last = { from: -1, to: 0 };
    for (let y = 0; y < area.height / shared; y += 1) {
      const from = start + Math.floor(cutTop / shared + (y + 0.5) * scale) * row;
      const to = into.start + (area.top / shared + y) * into.row + area.left / shared;
      if (from === last.from) target.data.copyWithin(to, last.to, last.to + width);
      else if (scale === 1) target.data.set(source.data.subarray(from + columns[0]!, from + columns[0]! + width), to);
      else for (let x = 0; x < width; x += 1) target.data[to + x] = source.data[from + columns[x]!]!;
      last = { from, to };
    }
  });
}
