/*
 * Draws an item with a title, an optional subtitle and content that is rendered only while open.
 * It keeps no state: the owner passes `isOpen` and changes it in `onClick`.
 * `AccordionSimpleExpandable` is the same item with an arrow chosen from that state.
 */
import './AccordionSimple.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler, ReactNode } from 'react';

import { createBlock } from '../../className';
import { hasContent } from '../../content';
import { Icon } from '../../icons/Icon/Icon';

export type AccordionSimpleProps = {
  title?: ReactNode;
  subtitle?: ReactNode;
  /**
   * Only `true` opens the item; left out, it is closed.
   */
  isOpen?: boolean;
  /**
   * The name of an icon before the title. Without it no icon is drawn.
   */
  iconExpand?: string;
  /** The record that the item shows. */
  dataUuid?: string;
  children?: ReactNode;
  /**
   * Called by the icon and the title alike, but not by the subtitle.
   */
  onClick?: MouseEventHandler<HTMLElement>;
  /** Makes the subtitle a link. */
  onClickLink?: MouseEventHandler<HTMLElement>;
};

const block = createBlock('accordion-simple');
const getModifiers = resolveGetBemMods<{ active?: boolean }>({ settings: ['active'] });

/** An item that unfolds, lighter than `Accordion`. */
export function AccordionSimple({
  title,
  subtitle,
  isOpen,
  iconExpand,
  dataUuid,
  children,
  onClick,
  onClickLink,
}: AccordionSimpleProps) {
  // The title and the subtitle's link are separate buttons side by side, so following the link
  // doesn't unfold the item. The icon is a plain span, which leaves the keyboard one stop for
  // unfolding: the title.
  return (
    <div className={block(getModifiers({ active: isOpen }))} data-uuid={dataUuid}>
      <div className={block.element('top')}>
        {iconExpand && (
          <span className={block.element('icon')} onClick={onClick}>
            <Icon icon={iconExpand} color="gray" size="small" />
          </span>
        )}
        <button type="button" className={block.element('title')} aria-expanded={isOpen === true} onClick={onClick}>
          {title}
        </button>
        {hasContent(subtitle) && (
          <span className={block.element('subtitle')}>
            {onClickLink ? (
              <>
                #
                <button type="button" className={block.element('subtitle-link')} onClick={onClickLink}>
                  {subtitle}
                </button>
              </>
            ) : (
              subtitle
            )}
          </span>
        )}
      </div>
      {isOpen === true && <div className={block.element('content')}>{children}</div>}
    </div>
  );
}

/**
 * `iconExpand` comes after the spread, so the arrow wins over whatever `props` may hold.
 */
export function AccordionSimpleExpandable(props: Omit<AccordionSimpleProps, 'iconExpand'>) {
  return <AccordionSimple {...props} iconExpand={props.isOpen === true ? 'expand_more' : 'chevron_right'} />;
}
