import { memo, type ComponentType } from 'react';

import { ownStore, type OwnedStore } from './storeOwners';

/** The component that realises each feature of a screen. */
export type Features = Record<string, { Component: ComponentType<never> }>;

/** Puts a screen together from a store and components that can be exchanged. */
export abstract class FeatureComposition<
  StoreApi extends OwnedStore = OwnedStore,
  ScreenFeatures extends Features = Features,
> {
  protected readonly store: StoreApi;
  protected readonly features: ScreenFeatures;
  private readonly prefixFeatureWrapper = 'FeatureWrapper';
  private compositionCache: unknown;
  private propsViewCache: unknown;

  constructor({ store, features }: { store: StoreApi; features: ScreenFeatures }) {
    this.store = store;
    this.features = features;
  }

  /** Begins the composition's life. The function that it returns ends it, and the store with it. */
  init(): () => void {
    return ownStore(this.store);
  }

  /** The screen's components by name. */
  abstract createComposition(): object;
  abstract createPropsView(): object;

  getComposition(): ReturnType<this['createComposition']> {
    return (this.compositionCache ??= this.createComposition()) as ReturnType<this['createComposition']>;
  }

  getPropsView(): ReturnType<this['createPropsView']> {
    return (this.propsViewCache ??= this.createPropsView()) as ReturnType<this['createPropsView']>;
  }

  clearCache(): void {
    this.compositionCache = undefined;
    this.propsViewCache = undefined;
  }

  /** The component with some of its properties preset; those given when it is rendered win. */
  createFeatureWrapper<Props extends object, Preset extends Partial<Props>>(
    Component: ComponentType<Props>,
    preset: Preset,
  ) {
    type OpenProps = Omit<Props, keyof Preset> & Partial<Pick<Props, keyof Preset & keyof Props>>;
    const FeatureWrapper = memo(function FeatureWrapper(props: OpenProps) {
      return <Component {...({ ...preset, ...props } as unknown as Props)} />;
    });
    FeatureWrapper.displayName = `${this.prefixFeatureWrapper}(${nameOf(Component)})`;
    return FeatureWrapper;
  }
}

/** Memoised and observing components are records around the function that has the name. */
function nameOf(Component: { displayName?: string; name?: string; type?: object }): string {
  return Component.displayName || Component.name || (Component.type ? nameOf(Component.type) : '');
}
