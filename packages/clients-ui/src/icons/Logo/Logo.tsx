import './Logo.css';

import { createAbortableRequest, isCancelError } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { resolveGetBemMods } from '@pelora/utils';
import { useEffect, useState } from 'react';

import { createBlock } from '../../className';

export type LogoProps = {
  /** An SVG file to show in place of the built-in logo. It is loaded once. */
  customLogoPath?: string;
  /** The built-in logo, as markup. */
  svgLogo: string;
};

export type LogoSvgProps = {
  /** Markup that can be trusted. */
  src: string;
  color?: 'white';
};

const block = createBlock('logo');
const svgBlock = createBlock('logo-svg');
const getSvgModifiers = resolveGetBemMods<LogoSvgProps>({ values: ['color'] });
const logError = createDebugLogger('Logo').resolveDebugByMessage('error');

/** The file's markup without anything that could run. */
async function loadCustomLogo(path: string | undefined): Promise<string> {
  if (!path) throw new Error('No custom logo provided');
  const response = await fetch(path);
  if (!response.ok) throw new Error(response.statusText);
  const { default: DOMPurify } = await import('dompurify');
  return DOMPurify.sanitize(await response.text(), { USE_PROFILES: { svg: true, svgFilters: true } });
}

/** Markup and not an image, so that the logo takes a colour of the theme. */
export function LogoSvg({ src, color = 'white' }: LogoSvgProps) {
  return (
    <span
      className={svgBlock(getSvgModifiers({ color }))}
      aria-hidden="true"
      dangerouslySetInnerHTML={{ __html: src }}
    />
  );
}

/** The logo of whoever runs the server, or else our own. Draws nothing until it knows which. */
export function Logo({ customLogoPath, svgLogo }: LogoProps) {
  const [path] = useState(customLogoPath);
  const [customLogo, setCustomLogo] = useState<string>();

  useEffect(() => {
    const request = createAbortableRequest(() => loadCustomLogo(path));
    request.promise.then(setCustomLogo, (error: unknown) => {
      if (isCancelError(error)) return;
      setCustomLogo('');
      logError(error);
    });
    return request.abort;
  }, [path]);

  if (customLogo === undefined) return null;
  return (
    <div className={block()}>
      <LogoSvg src={customLogo || svgLogo} />
    </div>
  );
}
