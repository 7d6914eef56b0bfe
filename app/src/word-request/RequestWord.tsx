/*
 * Decides when the hand is shown, and connects its button with the server, the room's service
 * channel and the notices. The outer component waits for room, server address and user. It passes
 * the room as `key`, so a change of room builds everything anew. Within a room only the emotion
 * follows the channel, while the server adapter stays and reaches the current emotion through a
 * ref.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useMemo, useRef, useState } from 'react';

import type { ConnectionPublicState } from '../connection';
import { type ReactionsPorts, useRoomServiceChannel } from '../reactions';
import { RequestWordCoreApi, type RequestWordCoreApiOptions } from './adapters/RequestWordCoreApi';
import { RequestWordEmotion } from './adapters/RequestWordEmotion';
import { RequestWordServerApi, type RequestWordServerApiOptions } from './adapters/RequestWordServerApi';
import { RequestWordSquaredFab } from './view/RequestWordFab';

type BarCallback = 'onStartRequestWord' | 'onStopRequestWord';

/**
 * `connectionStateStore` comes from two sides of this intersection, so it must offer both the
 * connection and the call session. The bar's callbacks are left out because they arrive as props.
 */
export type RequestWordPorts = ReactionsPorts &
  Pick<RequestWordServerApiOptions, 'serverApi' | 'connectionStateStore' | 'askedRoom'> &
  Omit<RequestWordCoreApiOptions, BarCallback> & {
    connectionStateStore: { state: Pick<ConnectionPublicState, 'getCallSessionSnapshot'> };
    hasEnabledReactions: () => boolean;
  };

type Props = { ports: RequestWordPorts } & Pick<RequestWordCoreApiOptions, BarCallback>;

const RequestWordInRoom = observer(function RequestWordInRoom({ ports, onStartRequestWord, onStopRequestWord }: Props) {
  const { getAuthorId, getRoom, serverApi, connectionStateStore, askedRoom } = ports;
  const { serviceChannel } = useRoomServiceChannel(ports);
  const hasEnabledReactions = ports.hasEnabledReactions();

  const emotion = useMemo(
    () => new RequestWordEmotion({ serviceChannel, getAuthorId, hasEnabledReactions }),
    [serviceChannel, getAuthorId, hasEnabledReactions],
  );
  // Were `emotion` a dependency of the server adapter instead, each new channel would replace that
  // too.
  const currentEmotion = useRef(emotion);
  useEffect(() => {
    currentEmotion.current = emotion;
    // Runs before the next emotion takes over and on unmounting, and takes back the hand sent
    // through this one. It can be passed without its object because it is an arrow function.
    return emotion.deleteRequestWordEmotion;
  }, [emotion]);

  // It outlives the channel, which changes with each token: a new one takes the button away until the server answers.
  const wordServerApi = useMemo(
    () =>
      new RequestWordServerApi({
        serverApi,
        connectionStateStore,
        getRoom,
        askedRoom,
        sendRequestWordEmotion: () => currentEmotion.current.sendRequestWordEmotion(),
        deleteRequestWordEmotion: () => currentEmotion.current.maybeDeleteRequestWordEmotion(),
      }),
    [serverApi, connectionStateStore, getRoom, askedRoom],
  );
  // The bar of a spectator has no microphone to turn on.
  const hasMutedRealMic = () =>
    connectionStateStore.state.getCallSessionSnapshot().isAvailableSendingMedia && ports.hasMutedRealMic();
  // Built at the first render and then kept, together with the callbacks of that render. The
  // microphone is still asked about at each call, since `hasMutedRealMic` reads the store only
  // then.
  const [coreApi] = useState(
    () => new RequestWordCoreApi({ ...ports, hasMutedRealMic, onStartRequestWord, onStopRequestWord }),
  );

  // A hand that is raised before the first channel stands would be seen by nobody.
  const [hasHadChannel, setHasHadChannel] = useState(false);
  const hasSyncedChannel = emotion.hasSyncedServiceChanel();
  // Setting state while rendering makes React render again at once; the check for `!hasHadChannel`
  // keeps this from going round in circles.
  if (hasSyncedChannel && !hasHadChannel) setHasHadChannel(true);
  // With reactions on, the button stays away while the first channel connects, and comes when that
  // has succeeded or failed. While a second one connects, `hasHadChannel` keeps it in place.
  const isShown = !hasEnabledReactions || hasHadChannel || hasSyncedChannel || emotion.hasNotExistServiceChanel();
  return isShown ? <RequestWordSquaredFab serverApi={wordServerApi} coreApi={coreApi} /> : null;
});

/** The hand in the bar of a call or a stream. */
export const RequestWord = observer(function RequestWord(props: Props) {
  const { getRoom, getServerUrl, getAuthorizationUser } = props.ports;
  const room = getRoom();
  return room && getServerUrl() && getAuthorizationUser() ? <RequestWordInRoom key={room} {...props} /> : null;
});
