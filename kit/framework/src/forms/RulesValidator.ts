import type { GetRules } from '@pelora/validation-rules';

/** Finds the first error of a value. Later rules aren't asked, so the order of the rules decides what the user reads. */
export class RulesValidator<Value = unknown, State = unknown> {
  constructor(private readonly getRules: GetRules<Value, State>) {}

  validate(value: Value, state: State): string | undefined {
    for (const rule of this.getRules(state)) {
      const code = rule(value, state);
      if (code !== undefined) return code;
    }
    return undefined;
  }
}
