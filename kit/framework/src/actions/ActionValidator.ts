/** Decides whether an action may run: all its predicates must hold. */
export class ActionValidator<Instance = unknown, Parameters = void> {
  protected readonly instance: Instance;
  private readonly validators: ((parameters: Parameters) => boolean)[] = [];

  constructor({ instance }: { instance: Instance }) {
    this.instance = instance;
    this.init();
  }

  addValidator(predicate: (parameters: Parameters) => boolean): void {
    this.validators.push(predicate);
  }

  isValid(parameters: Parameters): boolean {
    return this.validators.every((holds) => holds(parameters));
  }

  /**
   * For subclasses: adds their predicates. It runs before a subclass's own constructor has stored anything, so a
   * predicate reads what it needs when it is called.
   */
  protected init(): void {}
}

/** Admits a run while none is in progress. */
export class ActionNotInProgressValidator<Parameters = void> extends ActionValidator<
  { readonly isActionInProgress: boolean },
  Parameters
> {
  protected override init(): void {
    this.addValidator(() => !this.instance.isActionInProgress);
  }
}

/** Admits a save while the form has something to save. */
export class SaveAllowedValidator<Parameters = void> extends ActionValidator<{ canSave(): boolean }, Parameters> {
  protected override init(): void {
    this.addValidator(() => this.instance.canSave());
  }
}
