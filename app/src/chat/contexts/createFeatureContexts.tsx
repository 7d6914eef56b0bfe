import { type ComponentType, type Context, createContext, type FunctionComponent, type ReactNode, use } from 'react';

import type { ChatContextId } from '../contracts';

export type WithContextId = { contextId: ChatContextId };
export type InContext = WithContextId & { children?: ReactNode };

const nameOf = ({ displayName, name }: { displayName?: string; name: string }) => displayName ?? name;

/** One React context for each id: a provider high in the tree publishes view properties, and views anywhere below read them. */
export function createFeatureContexts<Value extends object>() {
  const contexts = new Map<ChatContextId, Context<Value | undefined>>();
  const getContext = (contextId: ChatContextId) => {
    const context = contexts.get(contextId) ?? createContext<Value | undefined>(undefined);
    contexts.set(contextId, context);
    return context;
  };

  function Provider({ contextId, value, children }: InContext & { value: Value }) {
    const context = getContext(contextId);
    return <context.Provider value={value}>{children}</context.Provider>;
  }

  /** Draws nothing where no provider has that id. */
  function withContext(Component: ComponentType<Value>): ComponentType<WithContextId> {
    function WithContext({ contextId }: WithContextId) {
      const value = use(getContext(contextId));
      return value ? <Component {...value} /> : null;
    }
    WithContext.displayName = nameOf(Component);
    return WithContext;
  }

  return { Provider, withContext };
}

/** The component with some of its properties preset; those that it is given win. */
export function withDefaultProps<Props extends object, Name extends keyof Props>(
  Component: ComponentType<Props>,
  defaults: Pick<Props, Name>,
): FunctionComponent<Omit<Props, Name>> {
  const WithDefaultProps = (props: Omit<Props, Name>) => <Component {...({ ...defaults, ...props } as Props)} />;
  WithDefaultProps.displayName = nameOf(Component);
  return WithDefaultProps;
}

export const withContextId = (Component: ComponentType<WithContextId>, contextId: ChatContextId): FunctionComponent =>
  withDefaultProps(Component, { contextId });
