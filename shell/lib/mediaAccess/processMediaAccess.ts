/*
 * Finds out which of camera and microphone still need a question, asks the system for them and
 * returns one boolean for each, camera first. A loader window is opened beforehand if there is
 * something to ask and a page to show, and it is closed again whether the questions succeed or
 * fail.
 */
import type { MediaAccess, ShellPlatform, ShellWindow } from '@pelora/desktop';

import { errorToJson } from '../../utils/errorToJson';
import type { OsInfo } from '../../utils/osInfo';
import type { ShellLog } from '../../utils/shellLog';
import { createLoaderWindow, type LoaderWindowParameters } from './createLoaderWindow';

type MediaType = 'camera' | 'microphone';

function resolveHasNeedAskForMediaAccess(mediaAccess: MediaAccess): (type: MediaType) => boolean {
  // A denied or undetermined status counts as a need too.
  return (type) => mediaAccess.getStatus(type) !== 'granted';
}

function resolveAskForMediaAccess({
  mediaAccess,
  log,
}: {
  mediaAccess: MediaAccess;
  log: Pick<ShellLog, 'info'>;
}): (type: MediaType) => Promise<boolean> {
  return async (type) => {
    try {
      const isGranted = await mediaAccess.ask(type);
      log.info(`getMediaAccessStatus(${type}) result ${isGranted}`);
      return isGranted;
    } catch (error) {
      log.info(`getMediaAccessStatus(${type}) error ${errorToJson(error)}`);
      // Thrown on after logging, so a failed question rejects the whole request instead of passing
      // for a refusal.
      throw error;
    }
  };
}

interface Parameters extends Omit<LoaderWindowParameters, 'startUrl'> {
  platform: Pick<ShellPlatform, 'createWindow' | 'mediaAccess'>;
  osInfo: Pick<OsInfo, 'isMac'>;
  /** Without it nothing is shown behind the system's questions. */
  loaderUrl?: string;
}

/** On macOS, has the system ask for the camera and the microphone before the page needs them. */
export async function processMediaAccess({ loaderUrl, osInfo, ...parameters }: Parameters): Promise<boolean[]> {
  const { mediaAccess } = parameters.platform;
  const hasNeed = resolveHasNeedAskForMediaAccess(mediaAccess);
  const ask = resolveAskForMediaAccess({ mediaAccess, log: parameters.log });
  // Outside macOS the status isn't even read.
  const types = (['camera', 'microphone'] as const).map((type) => ({ type, isAsked: osInfo.isMac && hasNeed(type) }));

  let loader: ShellWindow | undefined;
  if (loaderUrl && types.some(({ isAsked }) => isAsked))
    loader = createLoaderWindow({ ...parameters, startUrl: loaderUrl });
  try {
    // Both questions start without waiting for one another, and a type that isn't asked gives
    // true. The await keeps the loader open until the answers are in: without it, the finally
    // block would close the window at once.
    return await Promise.all(types.map(async ({ type, isAsked }) => !isAsked || ask(type)));
  } finally {
    loader?.close();
  }
}
