/** The browser's own offer to install the page. */
export interface InstallPrompt {
  prompt(): unknown;
  userChoice: Promise<{ outcome: string }>;
}

export interface PwaBackendListener {
  onInstallPrompt(prompt: InstallPrompt): void;
  onInstalled(): void;
  onUpdateAvailable(candidateId: string): void;
  onError(error: unknown): void;
}

export interface PwaBackend {
  subscribe(listener: PwaBackendListener): () => void;
  checkForUpdates(): Promise<void>;
  /** Like the next one, it ends in a reload of every page of the origin. */
  activateUpdate(candidateId: string): Promise<void>;
  reloadAfterInstall(): Promise<void>;
}

export interface PwaConfirmation {
  /** Resolves when the user agrees, and fails otherwise. */
  show(): Promise<void>;
  /** Resolves when the question could be asked. */
  waitUntilReady(): Promise<void>;
  hide(): void;
}
