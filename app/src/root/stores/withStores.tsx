import { observer } from 'mobx-react-lite';
import { type ComponentType, useContext } from 'react';

import type { StoreMap } from './storeMap';
import { StoresContext } from './StoresProvider';

type StoreId = keyof StoreMap;
type Resolver<Stores, OwnProps> = (storeMap: StoreMap, ownProps: OwnProps) => Stores;

/** The view still takes all its other properties, and the parent may give the stores too. */
type Inject<Stores, OwnProps = unknown> = <Props extends Stores>(
  View: ComponentType<Props>,
) => ComponentType<Omit<Props, keyof Stores> & Partial<Stores> & OwnProps>;

function pickStores(ids: StoreId[], storeMap: Partial<StoreMap>, ownProps: object) {
  const wanted = ids.filter((id) => !(id in ownProps));
  const missing = wanted.find((id) => !(id in storeMap));
  if (missing) throw new Error(`Store '${missing}' is not available in StoresProvider`);
  return Object.fromEntries(wanted.map((id) => [id, storeMap[id]]));
}

function injectStores<Props extends object>(View: ComponentType<Props>, resolve: Resolver<object, Props>) {
  return observer(function WithStores(props: Props) {
    // The root's provider has every store. Only a test offers fewer.
    const storeMap = useContext(StoresContext) as StoreMap;
    return <View {...props} {...resolve(storeMap, props)} />;
  });
}

/**
 * Gives a view stores of the nearest provider as properties. A store that is asked for by id yields to a property of
 * that name; what a resolver returns wins over the properties.
 */
export function withStores<Id extends StoreId>(...ids: Id[]): Inject<Pick<StoreMap, Id>>;
export function withStores<Stores extends object, OwnProps = unknown>(
  resolve: Resolver<Stores, OwnProps>,
): Inject<Stores, OwnProps>;
export function withStores(...wanted: (StoreId | Resolver<object, object>)[]): unknown {
  const [first] = wanted;
  const ids = wanted.filter((id) => typeof id === 'string');
  const resolve: Resolver<object, object> =
    typeof first === 'function' ? first : (storeMap, ownProps) => pickStores(ids, storeMap, ownProps);
  return (View: ComponentType<object>) => injectStores(View, resolve);
}

/**
 * Declares a screen once. Each use of it gives its fixed properties and the selectors of the stores that it serves: so
 * one screen serves the user's call, the session's and a stream.
 */
export function defineContainer<ContainerProps, Selectors, Stores extends object, Props extends Stores>({
  createContainer,
  resolveStoresToContainer,
}: {
  createContainer: (containerProps: ContainerProps) => ComponentType<Props>;
  resolveStoresToContainer: (storeSelectors: Selectors) => (storeMap: StoreMap) => Stores;
}) {
  return (containerProps: ContainerProps, storeSelectors: Selectors) =>
    withStores(resolveStoresToContainer(storeSelectors))(createContainer(containerProps));
}
