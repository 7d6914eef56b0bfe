/*
 * Shows the layout header on both of its backgrounds, and the blocks for the head of an aside.
 */
import { IconButton } from '../../buttons/IconButton/IconButton';
import { AsideHeader } from '../AsideHeader/AsideHeader';
import { AsideInfoContainer } from '../AsideInfoContainer/AsideInfoContainer';
import { LayoutHeader } from './LayoutHeader';

const fullWidth = { width: '100%' };

/**
 * The gradient gives the transparent background something to show through, and the second header
 * also centres its text.
 */
export const Backgrounds = () => (
  <>
    <div style={fullWidth}>
      <LayoutHeader>Weekly meeting</LayoutHeader>
    </div>
    <div style={{ ...fullWidth, background: 'linear-gradient(90deg, #26495c, #7a4b2b)' }}>
      <LayoutHeader backgroundColor="black-transparent" contentPosition="center">
        Weekly meeting
      </LayoutHeader>
    </div>
  </>
);

/**
 * Both blocks share a column of 320 pixels, the lower one in its active state with an action to
 * leave the call.
 */
export const Aside = () => (
  <div style={{ width: 320 }}>
    <AsideHeader>Contacts</AsideHeader>
    <AsideInfoContainer
      active
      renderAsideInfoActions={() => <IconButton icon="call_end" title="Leave" color="error" />}
    >
      Call with Ann Lee
    </AsideInfoContainer>
  </div>
);
