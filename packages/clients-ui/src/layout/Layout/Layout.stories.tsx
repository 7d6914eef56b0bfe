/*
 * Fills Layout with sample navigation, contacts, a header, a coloured workspace and a footer of
 * call controls, and shows it at an ordinary and at a small size. `Example` supplies the required
 * props, and a story's own props are spread last, so they replace single parts of the sample. The
 * click handlers that are needed share one function that does nothing.
 */
import { AsideHeader } from '../../blocks/AsideHeader/AsideHeader';
import { LayoutHeader } from '../../blocks/LayoutHeader/LayoutHeader';
import { Fab } from '../../buttons/Fab/Fab';
import { List } from '../../lists/List/List';
import { ListItem } from '../../lists/ListItem/ListItem';
import { Navbar } from '../../navigation/Navbar/Navbar';
import { NavIconButton } from '../../navigation/NavButton/NavButton';
import { FooterWorkspaceGrid, FooterWorkspaceGridItem, LayoutContent } from '../LayoutContent/LayoutContent';
import { LayoutMediaPanel } from '../LayoutMediaArea/LayoutMediaPanel';
import { Layout, type LayoutProps } from './Layout';

const ignore = () => {};

/**
 * The last footer item is empty but has the size of the first, so the buttons stand between two
 * equal parts.
 */
const Example = (props: Partial<LayoutProps>) => (
  <Layout
    isActiveAside
    footerWorkspace
    renderNav={() => (
      <Navbar footer={<NavIconButton icon="settings" title="Settings" />}>
        <NavIconButton icon="home" title="Home" />
        <NavIconButton icon="people" title="Contacts" active />
        <NavIconButton icon="chat" title="Chat" />
      </Navbar>
    )}
    renderAside={() => (
      <>
        <AsideHeader>Contacts</AsideHeader>
        <List>
          <ListItem onClick={ignore}>Ann Lee</ListItem>
          <ListItem onClick={ignore}>Jan Dorn</ListItem>
        </List>
      </>
    )}
    renderWorkspaceTop={() => <LayoutHeader>Weekly meeting</LayoutHeader>}
    renderWorkspace={() => <div style={{ height: '100%', background: 'linear-gradient(120deg, #26495c, #7a4b2b)' }} />}
    renderWorkspaceFloatContent={() => null}
    renderWorkspaceBottom={() => null}
    renderFooter={() => (
      <FooterWorkspaceGrid>
        <FooterWorkspaceGridItem size="less-big">10:45</FooterWorkspaceGridItem>
        <FooterWorkspaceGridItem size="small">
          <Fab mini color="hint" icon="mic" title="Microphone" />
          <Fab mini color="hint" icon="videocam" title="Camera" />
          <Fab mini color="red" icon="call_end" title="Leave" />
        </FooterWorkspaceGridItem>
        <FooterWorkspaceGridItem size="less-big" />
      </FooterWorkspaceGrid>
    )}
    {...props}
  />
);

/**
 * Giving `renderWorkspacePanel` makes Layout put the workspace into a LayoutMediaArea together
 * with the panel. Without this prop the workspace stands alone.
 */
export const Window = () => (
  <div style={{ width: '100%', height: 480 }}>
    <Example
      renderWorkspacePanel={() => (
        <LayoutMediaPanel toggle={{ onClick: ignore, title: 'Hide sharing panel' }}>
          <LayoutContent centered>Shared video</LayoutContent>
        </LayoutMediaPanel>
      )}
    />
  </div>
);

/**
 * The bars lie over the workspace here and would hide while the pointer rests, so
 * `forceShownFloatPanel` keeps them in view. The header is replaced by one whose background suits
 * a bar that lies on a picture.
 */
export const Compact = () => (
  <div style={{ width: 480, height: 300 }}>
    <Example
      compact
      forceShownFloatPanel
      renderWorkspaceTop={() => <LayoutHeader backgroundColor="black-transparent">Weekly meeting</LayoutHeader>}
    />
  </div>
);
