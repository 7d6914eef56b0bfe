import './Watermark.css';

import { useId, useLayoutEffect, useRef, useState } from 'react';

import { createBlock } from '../../className';

export type WatermarkProps = { watermarkText: string };

const FONT_SIZE = 14;
const GAP_X = 15;
const GAP_Y = 170;

const block = createBlock('watermark');

/** Covers the picture below with a text that no screenshot can leave out. */
export function Watermark({ watermarkText }: WatermarkProps) {
  const patternId = useId();
  const textRef = useRef<SVGTextElement>(null);
  const [width, setWidth] = useState(0);
  // oxlint-disable-next-line react/exhaustive-effect-dependencies -- the length of the element is that of its text
  useLayoutEffect(() => setWidth(textRef.current!.getComputedTextLength()), [watermarkText]);

  return (
    <div className={block()} data-value={watermarkText}>
      <svg className={block.element('pattern')} aria-hidden>
        <pattern
          id={patternId}
          width={width + GAP_X}
          height={GAP_Y}
          patternUnits="userSpaceOnUse"
          patternTransform="rotate(-45)"
        >
          <text ref={textRef} y={FONT_SIZE} fontSize={FONT_SIZE} fontWeight={700} fill="rgba(0, 0, 0, 0.1)">
            {watermarkText}
          </text>
        </pattern>
        <rect width="100%" height="100%" fill={`url(#${patternId})`} />
      </svg>
    </div>
  );
}
