/** Ends a subscription. Calling it twice is harmless. */
export type Unsubscribe = () => void;

/** Named events, each with the values that its listeners receive. */
export interface EventSource<Events extends { [Name in keyof Events]: unknown[] }> {
  on<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void): Unsubscribe;
  once<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void): Unsubscribe;
}

/** Something that is about to happen. A listener that calls `prevent()` at once, not later, stops it. */
export interface Preventable {
  prevent(): void;
}
