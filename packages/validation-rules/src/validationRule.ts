/** Looks at a field's value, and at the form's state where it needs to. Gives an error code, or nothing for a good value. */
export type ValidationRule<Value = unknown, State = unknown> = (value: Value, state: State) => string | undefined;

/** The rules that hold in a state, in order: the first code found is the one that the user sees explained. */
export type GetRules<Value = unknown, State = unknown> = (state: State) => ValidationRule<Value, State>[];
