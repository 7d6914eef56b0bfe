import type { HlsPlayerError } from '@pelora/clients-ui';

import type { Notificator } from '../../shared';

/** Only what ends the picture is shown, and never trouble of the network. */
export function createStreamPlayerErrorHandler(description: string, notificator: Pick<Notificator, 'player'>) {
  const { hlsMediaError, hlsUnknownError } = notificator.player.errors;
  return {
    handleHlsError(error: HlsPlayerError | Error): void {
      if (!('fatal' in error) || !error.fatal || error.cause === 'NETWORK_ERROR') return;
      const notice = error.cause === 'MEDIA_ERROR' ? hlsMediaError : hlsUnknownError;
      void notice.show({ description, cause: error.cause, message: error.details });
    },
  };
}
