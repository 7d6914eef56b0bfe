/*
 * Draws a person as a coloured disc with a text or an icon in it, and adds waves, a presence dot
 * and a badge where the props ask for them. The colour comes from the text through
 * `getAvatarColor` unless a caller sets one, so equal initials look alike wherever they appear.
 * Size, colour and dot position become modifiers of the root element. The component keeps no
 * state: everything follows from its props.
 */
import './UserAvatar.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { hasContent } from '../../content';
import { Icon } from '../../icons/Icon/Icon';
import { MaterialSymbolNames } from '../../icons/Icon/materialIconNames';
import { type Presence, Status } from '../Status/Status';
import { type AvatarColorName, getAvatarColor } from './avatarColor';

export type UserAvatarProps = {
  /** Initials, or the seconds of a countdown. */
  children?: string;
  /** Shown when there is no text. */
  icon?: string;
  /**
   * Without it no dot is drawn, and `statusLabel` and `statusPosition` have nothing to act on.
   */
  status?: Presence;
  /**
   * Becomes the dot's tooltip and accessible name. Without it the dot has no role either.
   */
  statusLabel?: string;
  badge?: ReactNode;
  /** Waves go out from a caller. */
  animating?: boolean;
  /** Otherwise the text decides. */
  backgroundColor?: AvatarColorName;
  size?: 'regular' | 'medium' | 'big';
  statusPosition?: 'top' | 'bottom';
};

const block = createBlock('user-avatar');
const getModifiers = resolveGetBemMods<UserAvatarProps>({ values: ['size', 'backgroundColor', 'statusPosition'] });

/** The disc that stands for a person. */
export function UserAvatar({
  children,
  icon = MaterialSymbolNames.accountCircle,
  status,
  statusLabel,
  badge,
  animating,
  backgroundColor = getAvatarColor(children),
  size = 'regular',
  statusPosition = 'top',
}: UserAvatarProps) {
  // With "AB" the colour is worked out from 6566: the remainder by 6 is 2, which is green. Without
  // text the colour stays undefined, and the icon is drawn. The choice between icon and text tests
  // for null and undefined only, so an empty string still takes the place of the initials.
  return (
    <div className={block(getModifiers({ size, backgroundColor, statusPosition }))}>
      {animating && (
        <div className={block.element('wave')}>
          <div className={block.element('wave', { item: true })} />
          <div className={block.element('wave', { item: true })} />
          <div className={block.element('wave', { item: true })} />
        </div>
      )}
      {status && (
        <div className={block.element('status')}>
          <Status status={status} label={statusLabel} />
        </div>
      )}
      <div className={block.element('content')}>
        {children == null ? (
          <div className={block.element('icon')}>
            <Icon icon={icon} size="inherit" />
          </div>
        ) : (
          <div className={block.element('initials')}>{children}</div>
        )}
      </div>
      {hasContent(badge) && <div className={block.element('badge')}>{badge}</div>}
    </div>
  );
}
