import type { GetRules } from '@pelora/validation-rules';
import { reaction } from 'mobx';

import { ReactionDisposers } from '../store/ReactionDisposers';
import { RulesValidator } from './RulesValidator';

type FieldActions = { onValid(): void; onError(code: string): void };
type ValidationSchema<State> = {
  fieldName: keyof State;
  validator: RulesValidator<never, State>;
  actions: FieldActions;
};

export type FieldValidations<State> = {
  [Name in keyof State]?: { getRules: GetRules<State[Name], State>; actions: FieldActions };
};

/**
 * Runs the rules of fields whenever something that they depend on changes:
 *
 *     new FieldsValidator<State>({ email: { getRules: () => [emailRule], actions } }).subscribe({ getStateDependence });
 */
export class FieldsValidator<State extends object> extends ReactionDisposers {
  private readonly validationSchemas: ValidationSchema<State>[];

  constructor(validations: FieldValidations<State>) {
    super();
    this.validationSchemas = (Object.keys(validations) as (keyof State)[]).map((fieldName) => {
      const { getRules, actions } = validations[fieldName]!;
      return { fieldName, validator: new RulesValidator<never, State>(getRules), actions };
    });
  }

  subscribe({
    getStateDependence,
    validateImmediately = false,
  }: {
    /** Gives a new record each time; whatever it reads is watched. */
    getStateDependence: () => State;
    /** Validates within this call too; the first regular validation comes at the end of a running action. */
    validateImmediately?: boolean;
  }): void {
    this.unsubscribe();
    if (validateImmediately) this.validate(getStateDependence());
    this.addDisposer(reaction(getStateDependence, (state) => this.validate(state), { fireImmediately: true }));
  }

  validate(state: State): void {
    for (const { fieldName, validator, actions } of this.validationSchemas) {
      const code = validator.validate(state[fieldName] as never, state);
      if (code === undefined) actions.onValid();
      else actions.onError(code);
    }
  }
}
