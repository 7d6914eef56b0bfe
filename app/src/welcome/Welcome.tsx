/*
 * Renders the client's version and the state of its server. On mount it starts a check, and as an
 * observer it renders again whenever the store's status changes. The button starts further checks
 * and is disabled while one is under way.
 */
import './Welcome.css';

import { FIRST_SCREEN } from '@pelora/shell-bridge';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';

import type { ServerStatusStore } from './ServerStatusStore';

interface Props {
  version: string;
  isInShell: boolean;
  server: ServerStatusStore;
}

/**
 * Keyed by the store's statuses, so a new status needs a text here. The same names end the
 * section's CSS class.
 */
const STATUS_TEXTS = {
  checking: 'Looking for the server…',
  answers: 'The server answers',
  silent: 'The server does not answer',
};

/** Which client this is, and whether its server can be reached. */
export const Welcome = observer(function Welcome({ version, isInShell, server }: Props) {
  // Runs after the first render is in the document, and again only if another store is passed in.
  useEffect(() => {
    performance.mark(FIRST_SCREEN);
    void server.check();
  }, [server]);

  return (
    <main className="welcome">
      <img className="welcome__icon" src="./icon.svg" alt="" />
      <h1 className="welcome__title">Pelora Desktop</h1>
      <p className="welcome__version">{isInShell ? `Version ${version}` : 'In a browser, without the desktop shell'}</p>
      <section className={`welcome__server welcome__server--${server.status}`} role="status">
        <span className="welcome__light" />
        <div>
          <strong>{STATUS_TEXTS[server.status]}</strong>
          <small>{server.serverUrl}</small>
        </div>
        <button type="button" disabled={server.status === 'checking'} onClick={() => void server.check()}>
          Check again
        </button>
      </section>
    </main>
  );
});
