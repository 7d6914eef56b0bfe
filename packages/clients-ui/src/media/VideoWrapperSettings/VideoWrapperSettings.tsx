import './VideoWrapperSettings.css';

import type { ReactNode } from 'react';

/** The frame of the camera's picture in the device settings. */
export function VideoWrapperSettings({ children }: { children?: ReactNode }) {
  return <div className="video-wrapper-settings">{children}</div>;
}
