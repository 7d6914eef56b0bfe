type WithParameters = { parameters: unknown };

/** Of a table of operations: `requestX` gives `getParametersRequestX`. */
export type ParameterBuilders<Operations> = {
  [
    Name in keyof Operations as Name extends `request${string}`
      ? Operations[Name] extends WithParameters
        ? `getParameters${Capitalize<Name>}`
        : never
      : never
  ]: Operations[Name] extends { parameters: infer Builder } ? Builder : never;
};

/** For each operation of a table the function that names its method and address without sending anything. */
export function parameterBuilders<Operations extends object>(operations: Operations): ParameterBuilders<Operations> {
  const builders = Object.entries(operations)
    .filter(([name, operation]) => name.startsWith('request') && 'parameters' in (operation as object))
    .map(([name, operation]) => [
      `getParameters${name.charAt(0).toUpperCase()}${name.slice(1)}`,
      (operation as WithParameters).parameters,
    ]);
  return Object.fromEntries(builders) as ParameterBuilders<Operations>;
}
