/*
 * Starts the shared practice server and a small HTTP control server, and provides the addresses of
 * both to the tests. Requests to the control server start, restart and close further servers,
 * which are kept by port in one map. The returned function closes the control server, the shared
 * one and those still in the map.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

import type { TestProject } from 'vitest/node';

import { answerRequest } from './httpAnswers';
import { type PracticeServer, startPracticeServer } from './practiceServer';
import { RouteRefusal, type Routes } from './routes';
import { RouteTable } from './routeTable';

declare module 'vitest' {
  interface ProvidedContext {
    /** "127.0.0.1:8443": the practice server that all page tests of a run share. */
    practiceServer: string;
    /** Where `startOwnServer` asks for further ones. */
    practiceServersUrl: string;
  }
}

/** Starts practice servers for the tests in the page, which can't start one: one for all, and more on request. */
export default async function setup(project: TestProject) {
  const shared = await startPracticeServer();
  const further = new Map<string, PracticeServer>();

  // Takes the server out of the map before it is restarted or closed, so that a second request for
  // the same port meanwhile gets 404.
  function take(port = '') {
    const server = further.get(port);
    if (!server) throw new RouteRefusal(404, { message: `No server runs at port ${port}` });
    further.delete(port);
    return server;
  }
  function keep(server: PracticeServer) {
    further.set(String(server.port), server);
    const { host, url, port, fingerprint256 } = server;
    return { json: { host, url, port, fingerprint256 } };
  }
  const routes: Routes = {
    'POST /start': async () => keep(await startPracticeServer()),
    'POST /restart/:port': async ({ params }) => keep(await take(params.port).restart()),
    'POST /close/:port': ({ params }) => take(params.port).close(),
  };
  const table = new RouteTable([routes]);
  const control = createServer((request, response) => void answerRequest(table, request, response));
  // Port 0 lets the system choose a free port, which address() can tell only once the server is
  // listening.
  await once(control.listen(0, '127.0.0.1'), 'listening');

  project.provide('practiceServer', shared.host);
  project.provide('practiceServersUrl', `http://127.0.0.1:${(control.address() as AddressInfo).port}`);
  return async () => {
    control.close();
    // close() stops new connections, but one still in use would hold the server open.
    control.closeAllConnections();
    await Promise.all([shared, ...further.values()].map((server) => server.close()));
  };
}
