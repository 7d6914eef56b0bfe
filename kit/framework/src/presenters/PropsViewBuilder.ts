import type { ExecutableAction, StorePublicApi } from '../contracts';
import type { FormField, PlainFormField } from '../forms/FormField';
import { ownStore } from './storeOwners';

type ViewMapping<Value, Given, ViewValue> = {
  parseValueToView?: (value: Value) => ViewValue;
  parseValueToStore?: (value: ViewValue) => Given;
};
type ParametersOf<Action extends { execute: unknown }> = Action['execute'] extends (
  ...parameters: infer Given
) => unknown
  ? Given
  : never;

/**
 * A presenter: turns a store into plain view properties and owns it for the screen's life. Its inputs come in one record
 * with the store:
 *
 *     class ProfilePresenter extends PropsViewBuilder<ProfileStore> {
 *       createPropsView() {
 *         return { name: this.parseFormFieldToPropsView(this.store.state.getNameField()) };
 *       }
 *     }
 *     const { name } = usePropsView(ProfilePresenter, { store });
 */
export abstract class PropsViewBuilder<StoreApi extends StorePublicApi = StorePublicApi, ErrorValue = unknown> {
  /** What the view shows for each error code that its fields can have. A code that is missing here shows nothing. */
  protected readonly errorMessages: Readonly<Record<string, ErrorValue>> = {};
  protected readonly store: StoreApi;
  private cache: { fields?: unknown; propsView?: unknown; actions?: unknown } = {};

  constructor({ store }: { store: StoreApi }) {
    this.store = store;
  }

  /** Begins the presenter's life. The function that it returns ends it, and the store with it. */
  init(): () => void {
    return ownStore(this.store);
  }

  abstract createPropsView(): object;

  createFields(): object {
    return {};
  }

  createActions(): object {
    return {};
  }

  getFields(): ReturnType<this['createFields']> {
    return (this.cache.fields ??= this.createFields()) as ReturnType<this['createFields']>;
  }

  getPropsView(): ReturnType<this['createPropsView']> {
    return (this.cache.propsView ??= this.createPropsView()) as ReturnType<this['createPropsView']>;
  }

  getActions(): ReturnType<this['createActions']> {
    return (this.cache.actions ??= this.createActions()) as ReturnType<this['createActions']>;
  }

  clearCache(): void {
    this.cache = {};
  }

  getFormattedError(code: string | undefined): ErrorValue | undefined {
    return code === undefined ? undefined : this.errorMessages[code];
  }

  parseStateFieldToPropsView<Value, Given, ViewValue = Value>(
    field: Pick<PlainFormField<Value, Given>, 'getValue' | 'setValue' | 'hasDisabled'>,
    mapping: ViewMapping<Value, Given, ViewValue> = {},
  ) {
    return {
      ...mapValue(() => field.getValue(), field.setValue, mapping),
      hasDisabled: field.hasDisabled,
    };
  }

  parseFormFieldToPropsView<Value, Given, ViewValue = Value>(
    field: FormField<Value, Given>,
    mapping: ViewMapping<Value, Given, ViewValue> = {},
  ) {
    return {
      ...mapValue(() => field.getValue(), field.setValue, mapping),
      ...this.parseFieldState(field),
    };
  }

  /** The view sees the `id` of the item that the field refers to. */
  parseReferenceFormFieldToPropsView<Id, Given, ViewValue = Id | undefined>(
    field: FormField<{ id: Id } | undefined, Given>,
    mapping: ViewMapping<Id | undefined, Given, ViewValue> = {},
  ) {
    return {
      ...mapValue(() => field.getValue()?.id, field.setValue, mapping),
      ...this.parseFieldState(field),
    };
  }

  parseExecutableActionToPropsView<Action extends Pick<ExecutableAction<never, never>, 'execute' | 'canExecute'>>(
    action: Action,
  ) {
    return {
      onClick: (...parameters: ParametersOf<Action>): void => action.execute(...(parameters as unknown as [never])),
      hasDisabled: (...parameters: Parameters<Action['canExecute']>): boolean =>
        !action.canExecute(...(parameters as [never])),
    };
  }

  private parseFieldState(field: FormField<unknown, never>) {
    return {
      getError: () => this.getFormattedError(field.getError()),
      hasDisabled: field.hasDisabled,
      hasValid: field.hasValid,
      hasServerError: field.hasServerError,
      hasClientError: field.hasClientError,
    };
  }
}

/** For a store that outlives the screen, because it belongs to a root. */
export abstract class StaticPropsViewBuilder<
  StoreApi extends StorePublicApi = StorePublicApi,
  ErrorValue = unknown,
> extends PropsViewBuilder<StoreApi, ErrorValue> {
  override init(): () => void {
    return () => {};
  }
}

function mapValue<Value, Given, ViewValue>(
  getValue: () => Value,
  setValue: (value: Given) => void,
  {
    parseValueToView = (value) => value as unknown as ViewValue,
    parseValueToStore = (value) => value as unknown as Given,
  }: ViewMapping<Value, Given, ViewValue>,
) {
  return {
    getValue: () => parseValueToView(getValue()),
    onChange: (value: ViewValue) => setValue(parseValueToStore(value)),
  };
}
