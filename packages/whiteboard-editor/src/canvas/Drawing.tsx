/*
 * Draws scene elements as SVG: a text as one tspan per line, a picture as an image or a
 * placeholder, other types as paths from toFigure. Drawing looks up the address of each picture
 * and passes on just that, not all files, so the memoised view of an element stays as it is when
 * only other files change.
 */
import { createBlock } from '@pelora/clients-ui';
import { memo, useState } from 'react';

import { useTexts } from '../context';
import type { Theme } from '../scene/appState';
import type { DrawableElement, ImageElement, SceneFiles } from '../scene/elements';
import { getCenter } from '../scene/geometry';
import { toFigure } from './figures';
import { FONT_FAMILY, getLines } from './lettering';
import { PALETTE } from './palette';
import { getPictureAddress } from './pictures';

const block = createBlock('whiteboard-canvas');

const SIGN_SIZE = 24;
const SIGNS = { loading: 'M4 4h16v16H4ZM4 17l5-5 4 4 3-3 4 4', failed: 'M12 3 2 20h20ZM12 10v4M12 17v.1' };

function Picture({ element, address }: { element: ImageElement; address: string | undefined }) {
  const text = useTexts();
  // Keeps the address that failed rather than a flag, so a new address for the same element gets a
  // try of its own.
  const [brokenAddress, setBrokenAddress] = useState<string>();
  const { x, y, width, height } = element;
  const box = { x, y, width, height };
  if (address !== undefined && address !== brokenAddress)
    return <image {...box} href={address} preserveAspectRatio="none" onError={() => setBrokenAddress(address)} />;

  // An address that is present here has failed to load; without one the element's own status
  // decides between failed and still loading.
  const state = address !== undefined || element.status === 'error' ? 'failed' : 'loading';
  // The sign takes half of the shorter side, up to 48: a side of 48 gives 48 / 24 / 2 = 1, and
  // from 96 on the scale stays 2.
  const scale = Math.min(2, Math.min(width, height) / SIGN_SIZE / 2);
  const [centerX, centerY] = getCenter(box);
  return (
    <g className={block.element('placeholder', { state })} role="img" aria-label={text(`picture.${state}`)}>
      <rect {...box} rx={4} />
      <path d={SIGNS[state]} transform={`translate(${centerX} ${centerY}) scale(${scale}) translate(-12 -12)`} />
    </g>
  );
}

type ElementViewProps = { element: DrawableElement; theme: Theme; address?: string };

/**
 * Props are compared by identity, so a changed element must be a new object; one changed in place
 * would not be redrawn.
 */
const ElementView = memo(function ElementView({ element, theme, address }: ElementViewProps) {
  if (element.type === 'image') return <Picture element={element} address={address} />;
  if (element.type !== 'text') return <path {...toFigure(element, theme)} />;
  return (
    <text fill={PALETTE[theme][element.color]} fontFamily={FONT_FAMILY} fontSize={element.fontSize}>
      {getLines(element).map(({ line, baseline }) => (
        <tspan key={baseline} x={element.x} y={baseline}>
          {line}
        </tspan>
      ))}
    </text>
  );
});

type DrawingProps = { elements: readonly DrawableElement[]; files: SceneFiles; theme: Theme };

/** Elements as the content of an SVG, in the scene's coordinates. */
export const Drawing = memo(function Drawing({ elements, files, theme }: DrawingProps) {
  return (
    <g className={block.element('drawing')}>
      {elements.map((element) => (
        <ElementView
          key={element.id}
          element={element}
          theme={theme}
          address={element.type === 'image' ? getPictureAddress(element, files) : undefined}
        />
      ))}
    </g>
  );
});
