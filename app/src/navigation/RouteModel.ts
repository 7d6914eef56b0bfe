import { type IAnyModelType, types } from 'mobx-state-tree';

export type RouteDescription = {
  /** The home route's is the empty text: never test an id for truth. */
  readonly id: string;
  /** The route whose url comes before this one's. */
  readonly parent?: string;
  /** The routes during which this one counts as open. Not the reverse of `parent`. */
  readonly children?: readonly string[];
  /** In the order of the url. A name that ends with "?" is optional. */
  readonly params?: readonly string[];
  readonly available?: boolean;
  readonly disabled?: boolean;
};

/** Screens read the flags. Only the rules change `available` and `disabled`, and only the store `active`. */
export interface Route {
  readonly id: string;
  readonly parent: Route | undefined;
  readonly children: readonly Route[] | undefined;
  readonly params: readonly string[] | undefined;
  readonly active: boolean;
  /** Whether it has an entry in the navigation at all. */
  readonly available: boolean;
  /** Its entry is shown, but can't be chosen. */
  readonly disabled: boolean;
  readonly isAccessible: boolean;
  readonly isUseParams: boolean;
  readonly paramsToUrl: string;
  readonly url: string;
  readonly activeOrActiveChildren: boolean;
  readonly activeOrActiveParent: boolean;
  activate(): void;
  deactivate(): void;
  disable(): void;
  enable(): void;
  makeAvailable(): void;
  makeNotAvailable(): void;
}

const RouteReference = types.reference(types.late((): IAnyModelType => RouteModel));

export const RouteModel = types
  .model('Route', {
    id: types.identifier,
    active: false,
    available: true,
    disabled: false,
    params: types.maybe(types.array(types.string)),
    children: types.maybe(types.array(RouteReference)),
    parent: types.maybe(RouteReference),
  })
  .views((self) => {
    const getParent = (): Route | undefined => self.parent;
    const getChildren = (): readonly Route[] => self.children ?? [];
    return {
      get isAccessible(): boolean {
        return self.available && !self.disabled;
      },
      get isUseParams(): boolean {
        return Boolean(self.params?.length);
      },
      get paramsToUrl(): string {
        return self.params?.map((name) => `:${name}`).join('/') ?? '';
      },
      get url(): string {
        return `${getParent()?.url ?? ''}/${self.id}${this.paramsToUrl}`;
      },
      get activeOrActiveChildren(): boolean {
        return self.active || getChildren().some((child) => child.activeOrActiveChildren);
      },
      get activeOrActiveParent(): boolean {
        return self.active || (getParent()?.activeOrActiveParent ?? false);
      },
    };
  })
  .actions((self) => ({
    activate() {
      self.active = true;
    },
    deactivate() {
      self.active = false;
    },
    disable() {
      self.disabled = true;
    },
    enable() {
      self.disabled = false;
    },
    makeAvailable() {
      self.available = true;
    },
    makeNotAvailable() {
      self.available = false;
    },
  }));
