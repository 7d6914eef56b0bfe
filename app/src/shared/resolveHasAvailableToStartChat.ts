type ChatConnection = {
  getRoom(): string | undefined;
  getSipServerUrl(): string | undefined;
  hasCallActive(): boolean;
  hasPeerToPeerCall(): boolean;
};

/** A chat belongs to a conference: it needs the room, the server, an authorization there, and more than two people's call. */
export function resolveHasAvailableToStartChat({
  hasAvailableAnyAuth,
  connectionStateStore: { state },
}: {
  hasAvailableAnyAuth: () => boolean;
  connectionStateStore: { state: ChatConnection };
}): () => boolean {
  return () =>
    state.getRoom() !== undefined &&
    state.getSipServerUrl() !== undefined &&
    hasAvailableAnyAuth() &&
    state.hasCallActive() &&
    !state.hasPeerToPeerCall();
}
