// Built for a worklet, a module's own address is read from `self.location`. A worklet has neither, and needs no address.
const scope = globalThis as { self?: { location: { href: string } } };
scope.self ??= { location: { href: '' } };

export {};
