/** Runs a callback on behalf of the application and returns its result. */
export type InvokeDisposer = <Result>(callback: () => Result) => Result;
