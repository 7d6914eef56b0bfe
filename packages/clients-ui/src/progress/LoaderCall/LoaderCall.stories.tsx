/*
 * Shows the call loader in a positioned box, which it covers.
 */
import { LoaderCall } from './LoaderCall';

export const Connecting = () => (
  <div style={{ position: 'relative', width: 320, height: 180 }}>
    <LoaderCall active />
  </div>
);
