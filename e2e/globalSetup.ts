import { execFile } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';

import type { TestProject } from 'vitest/node';

declare module 'vitest' {
  interface ProvidedContext {
    /** Where the client that the journeys of this run start was built. */
    clientFolder: string;
  }
}

/** What the test runner sets for itself, and what would make a development build. */
const RUNNER_SETTINGS = /^(NODE_ENV|VITEST.*|TEST|MODE|DEV|PROD|SSR|BASE_URL)$/;

export function buildEnvironment(folder: string): NodeJS.ProcessEnv {
  const settings = Object.entries(process.env).filter(([name]) => !RUNNER_SETTINGS.test(name));
  return { ...Object.fromEntries(settings), PELORA_BUILD_FOLDER: folder };
}

/** Builds the client as `npm start` does, into a folder that no running client and no other run of the tests uses. */
export default async function setup(project: TestProject) {
  const { root } = project.config;
  // Below the project, where the shell finds its libraries.
  mkdirSync(join(root, 'dist'), { recursive: true });
  const folder = mkdtempSync(join(root, 'dist/journeys-'));
  const remove = () => rmSync(folder, { recursive: true, force: true });

  try {
    await promisify(execFile)(process.execPath, [join(root, 'scripts/build.mjs')], {
      env: buildEnvironment(folder),
    });
  } catch (error) {
    remove();
    throw error;
  }
  project.provide('clientFolder', folder);
  return remove;
}
