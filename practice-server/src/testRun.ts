import type { TestProject } from 'vitest/node';

import { startPracticeServer } from './practiceServer';

declare module 'vitest' {
  interface ProvidedContext {
    /** "127.0.0.1:8443": the practice server that all page tests of a run share. */
    practiceServer: string;
  }
}

/** Starts the practice server for the tests in the page, which can't start one. */
export default async function setup(project: TestProject) {
  const server = await startPracticeServer();
  project.provide('practiceServer', server.host);
  return () => server.close();
}
