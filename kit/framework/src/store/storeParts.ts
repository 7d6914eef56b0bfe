import { SyncExecutableAction } from '../actions/SyncExecutableAction';
import type { ExecutableAction, StoreContext } from '../contracts';

type Work<Context, Parameters, Result> = (context: Context, parameters: Parameters) => Result;
type Test<Context, Parameters> = (context: Context, parameters: Parameters) => boolean;

class WorkAction<Context extends StoreContext, Parameters, Result> extends SyncExecutableAction<
  Context,
  Parameters,
  Result
> {
  constructor(
    private readonly context: Context,
    private readonly work: Work<Context, Parameters, Result>,
    private readonly isAllowed: Test<Context, Parameters>,
  ) {
    super(context);
  }

  override canExecute(parameters: Parameters): boolean {
    return this.isAllowed(this.context, parameters);
  }

  protected run(parameters: Parameters): Result {
    return this.work(this.context, parameters);
  }
}

/** For a store's `executableActionFactories`: an action that only does `work`, and only where `isAllowed` holds. */
export const actionOf =
  <Context extends StoreContext, Parameters = void, Result = void>(
    work: Work<Context, Parameters, Result>,
    isAllowed: Test<Context, Parameters> = () => true,
  ) =>
  (context: Context): ExecutableAction<Parameters, Result> =>
    new WorkAction(context, work, isAllowed);

type ParameterOf<Action> = Action extends () => unknown
  ? void
  : Action extends (parameter: infer Parameter) => unknown
    ? Parameter
    : never;

/**
 * Lets the outside run actions of a model: for each of the names, what makes the executable action of that name.
 *
 *     executableActionFactories: actionsOfModel<Player>()(['play', 'setVolume'])
 */
export function actionsOfModel<Model extends object>() {
  return <Name extends keyof Model>(names: readonly Name[]) => {
    const factories = names.map((name) => [
      name,
      actionOf<{ instance: Model }, unknown>(({ instance }, parameter) => {
        (instance[name] as (parameter: unknown) => void)(parameter);
      }),
    ]);
    return Object.fromEntries(factories) as {
      [Key in Name]: (context: { instance: Model }) => ExecutableAction<ParameterOf<Model[Key]>>;
    };
  };
}

/** For a store's `reactions`: runs `begin` when the store starts, and the function that it returns at the end. */
export const reactionOf =
  <Context>(begin: (context: Context) => () => void) =>
  (context: Context) => {
    let end = () => {};
    return { start: () => void (end = begin(context)), stop: () => end() };
  };
