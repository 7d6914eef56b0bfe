import { useSyncExternalStore } from 'react';

export type AccessTokenSource = {
  getActiveAccessToken: (origin: string) => string | undefined;
  /** Returns the end of the subscription. */
  onChangeActiveTokens: (listener: () => void) => () => void;
  getOrigin: () => string | undefined;
};

/** The access token that is valid for a server at the moment. */
export function useAccessToken({ getActiveAccessToken, onChangeActiveTokens, getOrigin }: AccessTokenSource) {
  const accessToken = useSyncExternalStore(onChangeActiveTokens, () => {
    const origin = getOrigin();
    return origin ? getActiveAccessToken(origin) : undefined;
  });
  return { accessToken };
}
