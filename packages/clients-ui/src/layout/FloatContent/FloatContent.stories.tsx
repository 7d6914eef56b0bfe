/*
 * Lays three FloatContent samples over a gradient that stands for a picture, at the top, at the
 * right and at the default place. `active` is set on each, so they stay in view without any
 * pointer moves.
 */
import { Fab } from '../../buttons/Fab/Fab';
import { LayoutHeader } from '../../blocks/LayoutHeader/LayoutHeader';
import { FloatContent } from './FloatContent';

export const Positions = () => (
  <div
    style={{
      position: 'relative',
      width: 480,
      height: 260,
      overflow: 'hidden',
      background: 'linear-gradient(120deg, #26495c, #7a4b2b)',
    }}
  >
    <FloatContent active position="top">
      <LayoutHeader backgroundColor="black-transparent">Weekly meeting</LayoutHeader>
    </FloatContent>
    <FloatContent active position="right-center" type="opacity">
      <Fab mini color="light-black" icon="picture_in_picture_alt" title="Picture in picture" />
    </FloatContent>
    <FloatContent active>
      <Fab color="red" icon="call_end" title="Leave" />
    </FloatContent>
  </div>
);
