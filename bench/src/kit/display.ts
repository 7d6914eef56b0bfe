import { startDisplay } from '../../../scripts/display.mjs';

/** A window takes another way to the screen than a page without one: where there is no display, this starts one. */
export async function provideDisplay(): Promise<() => void> {
  if (process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY) return () => {};
  const display = await startDisplay();
  if (!display) {
    console.log('  Measured without a window, since there is no display: install Xvfb to get one');
    return () => {};
  }
  process.env.DISPLAY = display.name;
  return () => {
    delete process.env.DISPLAY;
    void display.stop();
  };
}
