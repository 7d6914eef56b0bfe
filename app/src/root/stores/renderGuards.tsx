import { observer } from 'mobx-react-lite';
import type { ComponentType, ReactNode } from 'react';

type Children = { children?: ReactNode };

/** Wraps a view so that it is in the page only while a condition of the application holds. */
export type RenderGuard = <Props extends object>(Container: ComponentType<Props>) => ComponentType<Props>;

const nameOf = ({ displayName, name }: { displayName?: string; name?: string }) => displayName || name || 'Component';

/** A component that draws its children while the condition holds. It follows the stores that the condition reads. */
export function createAllowRenderContainer<Props extends object = object>({
  shouldContainerBeRendered,
}: {
  shouldContainerBeRendered: (props: Props) => boolean;
}): ComponentType<Props & Children> {
  return observer(function AllowRenderContainer(props: Props & Children) {
    return shouldContainerBeRendered(props) ? props.children : null;
  });
}

/** Puts `TargetContainer` inside `AllowRenderContainer`. All properties go to the target. */
export function withAllowRenderContainer<Props extends object>({
  TargetContainer,
  AllowRenderContainer,
}: {
  TargetContainer: ComponentType<Props>;
  AllowRenderContainer: ComponentType<Children>;
}): ComponentType<Props> {
  const Allowed = (props: Props) => (
    <AllowRenderContainer>
      <TargetContainer {...props} />
    </AllowRenderContainer>
  );
  Allowed.displayName = `AllowRenderContainer(${nameOf(TargetContainer)})`;
  return Allowed;
}

export function createRenderGuard({
  shouldContainerBeRendered,
  guardName,
}: {
  shouldContainerBeRendered: () => boolean;
  guardName: string;
}): RenderGuard {
  const AllowRenderContainer = createAllowRenderContainer({
    shouldContainerBeRendered: () => shouldContainerBeRendered(),
  });
  return (TargetContainer) => {
    const Guarded = withAllowRenderContainer({ TargetContainer, AllowRenderContainer });
    Guarded.displayName = `WithGuard (${guardName})(${nameOf(TargetContainer)})`;
    return Guarded;
  };
}

export type RenderGuards = ReturnType<typeof createRenderGuards>;

/** The guards of the whole page, over the root's predicates. */
export function createRenderGuards({
  hasAvailableRegularAuth,
  hasAnyAuthForUserServer,
  hasReserveAuthForSessionServer,
  appSettingsState,
  appState,
}: {
  hasAvailableRegularAuth: () => boolean;
  hasAnyAuthForUserServer: () => boolean;
  hasReserveAuthForSessionServer: () => boolean;
  appSettingsState: { readonly isInitialSetupMode: boolean };
  appState: { readonly isLoaded: boolean };
}) {
  const guard = (guardName: string, shouldContainerBeRendered: () => boolean) =>
    createRenderGuard({ guardName, shouldContainerBeRendered });
  return {
    withRegularAuthGuard: guard('RegularAuth', hasAvailableRegularAuth),
    withUserCallGuard: guard('UserCall', hasAnyAuthForUserServer),
    withSessionCallGuard: guard('SessionCall', hasReserveAuthForSessionServer),
    withInitialSetupGuard: guard('InitialSetup', () => appSettingsState.isInitialSetupMode && appState.isLoaded),
  };
}
