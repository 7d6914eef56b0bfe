/*
 * Places a header, scrolling content and a footer under each other. On mounting, except on mobile
 * devices, it limits the content to the window's height less what the other parts take.
 */
import { getBrowserInfo } from '@pelora/utils';
import { type ReactNode, useLayoutEffect, useRef } from 'react';

import { createBlock } from '../../className';
import { hasContent } from '../../content';
import { ModalContent } from './modalParts';

export type ModalLayoutProps = { children?: ReactNode; header?: ReactNode; footer?: ReactNode };

const block = createBlock('modal');

/** Keeps header and footer in sight while the content scrolls between them. */
export function ModalLayout({ children, header, footer }: ModalLayoutProps) {
  const headerRef = useRef<HTMLDivElement>(null);
  const contentRef = useRef<HTMLDivElement>(null);
  const footerRef = useRef<HTMLDivElement>(null);

  // Once: the stylesheet looks after later changes.
  useLayoutEffect(() => {
    // Runs before the browser paints, so the unlimited height isn't seen.
    const content = contentRef.current;
    if (!content || getBrowserInfo().isMobileDevice) return;
    const style = getComputedStyle(content);
    // Must be given in px. An indent that isn't set reads as an empty string and counts as 0.
    const getIndent = (side: string) => Number(style.getPropertyValue(`--${side}-indent`).replace('px', ''));
    // With a header of 56px, a footer of 64px and two indents of 24px this is 168, and the limit
    // `calc(100vh - 168px)`.
    const taken =
      (headerRef.current?.clientHeight ?? 0) +
      (footerRef.current?.clientHeight ?? 0) +
      getIndent('top') +
      getIndent('bottom');
    content.style.maxHeight = `calc(100vh - ${taken}px)`;
  }, []);

  return (
    <>
      {hasContent(header) && (
        <div ref={headerRef} className={block.element(['header', 'wrapper'])}>
          {header}
        </div>
      )}
      <ModalContent ref={contentRef} withScroll>
        {children}
      </ModalContent>
      {hasContent(footer) && (
        <div ref={footerRef} className={block.element(['footer', 'wrapper'])}>
          {footer}
        </div>
      )}
    </>
  );
}
