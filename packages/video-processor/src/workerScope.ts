/** A worker's own scope. The type library is the page's, where the same names have other meanings. */
export const workerScope = globalThis as unknown as Pick<Worker, 'postMessage' | 'addEventListener'>;
