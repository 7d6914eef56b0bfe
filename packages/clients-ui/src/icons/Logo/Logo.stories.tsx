/*
 * Shows Logo without a custom path, so the given markup is drawn.
 */
import { Logo } from './Logo';

const svgLogo =
  '<svg width="40" height="40" viewBox="0 0 40 40"><path d="M20 2a18 18 0 1 0 0 36 18 18 0 0 0 0-36Zm0 8a10 10 0 1 1 0 20 10 10 0 0 1 0-20Z"/></svg>';

export const BuiltIn = () => <Logo svgLogo={svgLogo} />;
