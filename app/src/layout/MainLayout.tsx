/*
 * Fits the given bar, column, footer and workspace components into one `Layout`. The settings'
 * mode flags and the current route decide whether the column is active and which footer and
 * density apply, while two guards wrap the bar and the column. In the other direction, the footer
 * reports what it has open, which keeps the floating bars shown, and a changed column width goes
 * to `setWidthAside`.
 */
import { FloatContent, Layout, useLocale } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { observer } from 'mobx-react-lite';
import { type ComponentType, type ReactNode, useEffect, useMemo, useState } from 'react';

import { HOME_ROUTE, type NavigationStore } from '../navigation';

/** While the footer has one of these open, the floating bars don't hide. */
export type FooterProps = {
  onChangeVisibleMicSettings(isOpen: boolean): void;
  onChangeVisibleCamSettings(isOpen: boolean): void;
  onShowAlert(): void;
  onHideAlert(): void;
  onShowReactionsPanel(isShown: boolean): void;
  onStartRequestWord(): void;
  onStopRequestWord(): void;
};

export type WorkspaceSlots = {
  Footer: ComponentType<FooterProps>;
  Workspace: ComponentType;
  WorkspaceTop: ComponentType;
  WorkspaceBottom: ComponentType;
  /** Beside the picture, or below it in a narrow window. */
  WorkspacePanel?: ComponentType;
  /** Lies over the whole workspace. */
  WorkspaceLayoutContent: ComponentType;
  WorkspaceFloatContentRight: ComponentType;
};

type Guard = ComponentType<{ children?: ReactNode }>;

export type MainLayoutProps = WorkspaceSlots & {
  Navbar: ComponentType;
  Aside: ComponentType;
  ContentCompletedInitialSetup: Guard;
  ContentAppIsNotCompactMode: Guard;
  navigationStore: NavigationStore;
  appSettingsState: Readonly<{
    isOnlineMode: boolean;
    isWorkspaceMode: boolean;
    isCompactMode: boolean;
    isSuperCompactMode: boolean;
    widthAside?: number;
  }>;
  setWidthAside(width: number): Promise<unknown>;
};

const logError = createDebugLogger('Content').resolveDebugByMessage('error');

/**
 * Each reason has its own flag, so the end of one doesn't cancel another: with `mic` and `alert`
 * both true, hiding the alert leaves `mic`, and the footer still counts as in use.
 */
function useFooterActivity(): { isFooterInUse: boolean; footerProps: FooterProps } {
  const [flags, setFlags] = useState({ mic: false, cam: false, alert: false, word: false, reactions: false });
  // The callbacks stay the same for the component's whole life. The empty dependency list is right
  // only because `set` takes the old flags from React and reads none from this closure.
  const footerProps = useMemo((): FooterProps => {
    // An unchanged value returns the old object, which lets React skip the update when the footer
    // reports the same thing twice.
    const set = (name: keyof typeof flags, value: boolean) =>
      setFlags((old) => (old[name] === value ? old : { ...old, [name]: value }));
    return {
      onChangeVisibleMicSettings: (isOpen) => set('mic', isOpen),
      onChangeVisibleCamSettings: (isOpen) => set('cam', isOpen),
      onShowAlert: () => set('alert', true),
      onHideAlert: () => set('alert', false),
      onShowReactionsPanel: (isShown) => set('reactions', isShown),
      onStartRequestWord: () => set('word', true),
      onStopRequestWord: () => set('word', false),
    };
  }, []);
  return { isFooterInUse: Object.values(flags).includes(true), footerProps };
}

/** The frame around every screen. The application's mode decides which of its regions exist. */
export const MainLayout = observer(function MainLayout({
  Navbar,
  Aside,
  Footer,
  Workspace,
  WorkspaceTop,
  WorkspaceBottom,
  WorkspacePanel,
  WorkspaceLayoutContent,
  WorkspaceFloatContentRight,
  ContentCompletedInitialSetup,
  ContentAppIsNotCompactMode,
  navigationStore,
  appSettingsState,
  setWidthAside,
}: MainLayoutProps) {
  const { isOnlineMode, isWorkspaceMode, isCompactMode, isSuperCompactMode, widthAside } = appSettingsState;
  const { isFooterInUse, footerProps } = useFooterActivity();
  const isWorking = isOnlineMode || isWorkspaceMode;
  // A child route of home counts as home, so it leaves the column inactive too. If the store
  // doesn't know the home route the result is false, and the column is active whenever `isWorking`
  // holds.
  const isHome = navigationStore.getRouteById(HOME_ROUTE.id)?.activeOrActiveChildren ?? false;

  // Leaves the route of an open panel on entering compact mode, and also on mounting in it, so the
  // panel doesn't return by itself afterwards. It depends on `isCompactMode` alone; super compact
  // mode by itself keeps the route.
  useEffect(() => {
    if (isCompactMode) navigationStore.activateRoute(HOME_ROUTE.id);
  }, [isCompactMode, navigationStore]);

  // Content appears only if both guards let it through. The compact-mode guard is the outer one,
  // so when it leaves out its children the setup guard isn't mounted either.
  const guard = (content: ReactNode) => (
    <ContentAppIsNotCompactMode>
      <ContentCompletedInitialSetup>{content}</ContentCompletedInitialSetup>
    </ContentAppIsNotCompactMode>
  );

  return (
    <Layout
      lang={useLocale()}
      compact={isCompactMode}
      superCompact={isSuperCompactMode}
      footerWorkspace={isWorking || isCompactMode || isSuperCompactMode}
      forceShownFloatPanel={isFooterInUse}
      isActiveAside={isWorking && !isHome}
      initialWidthAside={widthAside}
      onChangeWidthAside={(width) => void setWidthAside(width).catch(logError)}
      renderNav={() => guard(<Navbar />)}
      renderAside={() => guard(<Aside />)}
      renderFooter={() => <Footer {...footerProps} />}
      renderWorkspace={() => <Workspace />}
      renderWorkspaceTop={() => <WorkspaceTop />}
      renderWorkspaceBottom={() => <WorkspaceBottom />}
      renderWorkspacePanel={WorkspacePanel && (() => <WorkspacePanel />)}
      renderWorkspaceFloatContent={() => (
        <>
          <WorkspaceLayoutContent />
          <FloatContent active position="top-right">
            <WorkspaceFloatContentRight />
          </FloatContent>
        </>
      )}
    />
  );
});
