/** What presenters see of a field without errors. Each field has one such accessor for its life. */
export interface PlainFormField<Value, Given = Value> {
  getValue(): Value;
  setValue(value: Given): void;
  hasDisabled(): boolean;
  /** Back to the initial value. */
  resetValue(): void;
}

/** What presenters see of a field. */
export interface FormField<Value, Given = Value> extends PlainFormField<Value, Given> {
  /** The error's code. */
  getError(): string | undefined;
  hasValid(): boolean;
  hasServerError(): boolean;
  hasClientError(): boolean;
}
