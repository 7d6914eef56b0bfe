export interface ChatService {
  readonly isStarted: boolean;
  start(options: { conference: string }): void;
  stop(): void;
  wait(event: 'started'): Promise<void>;
}

/** The chat of the user's call, of the guest's call or of the watched stream. */
export interface ChatFeature {
  chatService: ChatService;
  hasAvailableToStartChat(): boolean;
}
