/*
 * Stories that show the navigation bar upright and horizontal, with the same sections in each and
 * their labels hidden or visible.
 */
import { NavButtonCount, NavIconButton } from '../NavButton/NavButton';
import { Navbar, NavDivider } from './Navbar';

/**
 * No `label` is given, so each title doubles as the label. Contacts is active with the close
 * option but without `onClickClose`, so clicking it does nothing.
 */
const sections = (isLabelVisible = false) => (
  <>
    <NavIconButton icon="home" title="Home" isLabelVisible={isLabelVisible} />
    <NavIconButton icon="people" title="Contacts" active isCloseIconOnHoverEnabled isLabelVisible={isLabelVisible} />
    <NavIconButton
      icon="chat"
      title="Chat"
      badge={<NavButtonCount>3</NavButtonCount>}
      isLabelVisible={isLabelVisible}
    />
    <NavDivider />
    <NavIconButton icon="edit_note" title="Whiteboard" disabled isLabelVisible={isLabelVisible} />
  </>
);
const footer = <NavIconButton icon="settings" title="Settings" />;

/**
 * The first bar pairs hidden labels with a footer; the second shows labels without one.
 */
export const Vertical = () => (
  <>
    <div style={{ height: 400 }}>
      <Navbar footer={footer}>{sections()}</Navbar>
    </div>
    <div style={{ height: 400 }}>
      <Navbar>{sections(true)}</Navbar>
    </div>
  </>
);

export const Horizontal = () => (
  <div style={{ width: '100%' }}>
    <Navbar horizontal footer={footer}>
      {sections()}
    </Navbar>
  </div>
);
