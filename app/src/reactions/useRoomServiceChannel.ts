import { isAlive } from 'mobx-state-tree';
import { useEffect, useState } from 'react';

import { useAccessToken } from '../shared';
import type { GetServiceChannel } from './channel/createServiceChannelTable';
import type { ServiceChannelEntry } from './channel/ServiceChannelStore';

export type RoomChannelPorts = {
  getAuthorizationUser: () => string | undefined;
  getRoom: () => string | undefined;
  /** The host, without a scheme. */
  getServerUrl: () => string | undefined;
  getServiceChannel: GetServiceChannel;
  getActiveAccessToken: (origin: string) => string | undefined;
  onChangeActiveTokens: (listener: () => void) => () => void;
};

/** Exactly one of the four flags is true. */
export type RoomChannelStatus = {
  /** Also while user, room, server or token is missing. */
  isIdle: boolean;
  isLoading: boolean;
  isNotAvailable: boolean;
  /** The entry's `accessKeys` are there. */
  isAvailable: boolean;
  serviceChannel: ServiceChannelEntry | undefined;
};

/**
 * Keeps the channel of the current room connected while the view is there. All views of a room share one, and a new
 * token gives a new one. For an `observer` only.
 */
export function useRoomServiceChannel(ports: RoomChannelPorts): RoomChannelStatus {
  const { getServiceChannel, getServerUrl, getActiveAccessToken, onChangeActiveTokens } = ports;
  const { accessToken: token } = useAccessToken({
    getActiveAccessToken,
    onChangeActiveTokens,
    getOrigin: getServerUrl,
  });
  const [room, uid, serverUrl] = [ports.getRoom(), ports.getAuthorizationUser(), getServerUrl()];
  const [held, setHeld] = useState<ServiceChannelEntry>();

  useEffect(() => {
    if (!room || !uid || !serverUrl || !token) return undefined;
    const { serviceChannel, listenerId } = getServiceChannel({ token, room, serverUrl, uid });
    // oxlint-disable-next-line react/set-state-in-effect -- taken while rendering, it might never be given back
    setHeld(serviceChannel);
    return () => {
      setHeld(undefined);
      if (isAlive(serviceChannel)) serviceChannel.removeListener(listenerId);
    };
  }, [room, uid, serverUrl, token, getServiceChannel]);

  const serviceChannel = held && isAlive(held) ? held : undefined;
  return {
    isIdle: serviceChannel?.isIdle ?? true,
    isLoading: serviceChannel?.isLoading ?? false,
    isNotAvailable: serviceChannel?.isNotAvailable ?? false,
    isAvailable: serviceChannel?.isAvailable ?? false,
    serviceChannel,
  };
}
