/*
 * Shows tiles in a frame of 480 by 270 pixels, in three arrangements: one large picture with two
 * small ones, three large ones, and two side by side. The pictures are test streams made from
 * different hues, so that neighbours can be told apart.
 */
import { type ReactNode, useState } from 'react';

import { MediaElement } from '../MediaElement/MediaElement';
import { createTestPicture } from '../MediaElement/testPicture';
import { Watermark } from '../Watermark/Watermark';
import { VideoPositioning } from './VideoPositioning';

function Workspace({ children }: { children: ReactNode }) {
  return (
    <div style={{ position: 'relative', width: 480, height: 270, background: 'var(--ui-sys-color-surface)' }}>
      {children}
    </div>
  );
}

function Video({ hue }: { hue: number }) {
  // The initializer runs at mount, so a new render keeps the same stream, and a later change of
  // `hue` has no effect.
  const [stream] = useState(() => createTestPicture(hue));
  return <MediaElement mediaStream={stream} muted />;
}

/**
 * The small tiles are counted from 1 apart from the large one, and get the hues 200 and 300.
 */
export const OneLarge = () => (
  <Workspace>
    <VideoPositioning position="full" positionSize={1} positionIndex={1} zoom>
      <Video hue={210} />
    </VideoPositioning>
    {[1, 2].map((index) => (
      <VideoPositioning key={index} position="secondary" positionSize={2} positionIndex={index} zoom>
        <Video hue={100 + 100 * index} />
      </VideoPositioning>
    ))}
  </Workspace>
);

export const InTwoRows = () => (
  <Workspace>
    {[1, 2, 3].map((index) => (
      <VideoPositioning key={index} position="primary" positionSize={3} positionIndex={index} zoom>
        <Video hue={100 * index} />
      </VideoPositioning>
    ))}
  </Workspace>
);

export const SideBySide = () => (
  <Workspace>
    <VideoPositioning position="primary" positionSize={2} positionIndex={1}>
      <Video hue={210} />
    </VideoPositioning>
    <VideoPositioning position="primary" positionSize={2} positionIndex={2}>
      <Watermark watermarkText="Ann Lee, 1204" />
      <Video hue={30} />
    </VideoPositioning>
  </Workspace>
);
