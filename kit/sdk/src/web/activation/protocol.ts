// What page and workers say to each other when a page starts, and when all pages change to a new build.
import { ApplicationSdkStorageError, type StorageErrorCode } from '../../storage/storageError';
import { hasOnlyKeys, isFilledText, isPlainObject } from '../checks';

export const LEGACY_ACTIVATION_PROTOCOL = 'pelora-legacy-activation/2';
export const APPLICATION_CAPABILITY = 'quiesce-only/1';
export const COLD_CAPABILITY = 'sdk-starting/1';
export const NOTIFICATION_ONLY = 'notification-only';
export const REQUIRED_WRITER_IDS: readonly string[] = Object.freeze(['settings', 'media', 'pwaState']);

/** Held by the page that looks for preferences of earlier versions. Others that are opened at the first visit wait for it. */
export const COLD_IMPORT_LOCK = 'pelora:application-sdk:cold-import';

const ANSWER_LIMIT = 5000;

export interface WorkerIdentity {
  scopeURL: string;
  scriptURL: string;
  buildId: string;
}

/** While the gate carries one, no page may start but the one that its owner loads. */
export interface NavigationSeal {
  ownerClientId: string;
  nonce: string;
  token: string;
}

export type Message = Record<string, unknown>;

const IDENTITY_FIELDS = ['buildId', 'scopeURL', 'scriptURL'] as const;
const SEAL_FIELDS = ['ownerClientId', 'nonce', 'token'] as const;

const hasTexts = (value: unknown, fields: readonly string[]) =>
  hasOnlyKeys(value, fields) && fields.every((field) => isFilledText(value[field]));

export const isWorkerIdentity = (value: unknown): value is WorkerIdentity => hasTexts(value, IDENTITY_FIELDS);
export const isNavigationSeal = (value: unknown): value is NavigationSeal => hasTexts(value, SEAL_FIELDS);

export const isSameIdentity = (value: unknown, identity: WorkerIdentity): boolean =>
  isWorkerIdentity(value) && IDENTITY_FIELDS.every((field) => value[field] === identity[field]);
export const isSameSeal = (value: unknown, seal: NavigationSeal): boolean =>
  isNavigationSeal(value) && SEAL_FIELDS.every((field) => value[field] === seal[field]);

/** Asks a worker, or from a worker a page. A refusal becomes a failure with its code. */
export function requestActivationWorker(
  target: ServiceWorker | { postMessage(message: unknown, transfer: Transferable[]): void },
  message: Message & { type: string },
  limit = ANSWER_LIMIT,
): Promise<Message> {
  const { port1, port2 } = new MessageChannel();
  const nonce = crypto.randomUUID();
  const listening = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const answer = new Promise<Message>((resolve, reject) => {
    const fail = (code: StorageErrorCode) => reject(new ApplicationSdkStorageError(code));
    if (Number.isFinite(limit)) timer = setTimeout(() => fail('LEGACY_ADMISSION_TIMEOUT'), limit);
    port1.addEventListener('messageerror', () => fail('LEGACY_ADMISSION_RESPONSE'));
    port1.addEventListener('message', ({ data }: MessageEvent<unknown>) => {
      if (!isPlainObject(data) || data.protocol !== LEGACY_ACTIVATION_PROTOCOL || data.nonce !== nonce)
        fail('LEGACY_ADMISSION_RESPONSE');
      else if (data.error === undefined) resolve(data);
      else fail(typeof data.error === 'string' ? (data.error as StorageErrorCode) : 'LEGACY_ADMISSION_REFUSED');
    });
    port1.start();
    if ('state' in target) {
      const watch = () => target.state === 'redundant' && fail('LEGACY_ADMISSION_TARGET_REDUNDANT');
      target.addEventListener('statechange', watch, { signal: listening.signal });
      watch();
    }
    target.postMessage({ ...message, protocol: LEGACY_ACTIVATION_PROTOCOL, nonce }, [port2]);
  });
  return answer.finally(() => {
    clearTimeout(timer);
    listening.abort();
    port1.close();
  });
}

type Incoming = { data: unknown; ports: readonly MessagePort[] };

/** Nothing for a message that is no request of this protocol. */
export function readRequest({ data, ports }: Incoming): Message | undefined {
  return isPlainObject(data) && data.protocol === LEGACY_ACTIVATION_PROTOCOL && ports.length === 1 ? data : undefined;
}

/** Never fails: what goes wrong is told to whoever asked. */
export async function answerRequest(
  event: Incoming,
  respond: () => Message | void | Promise<Message | void>,
): Promise<void> {
  const envelope = { protocol: LEGACY_ACTIVATION_PROTOCOL, nonce: readRequest(event)?.nonce };
  const [port] = event.ports;
  try {
    port?.postMessage({ ...(await respond()), ...envelope }, []);
  } catch (error) {
    const code = error instanceof ApplicationSdkStorageError || isPlainObject(error) ? error.code : undefined;
    port?.postMessage({ ...envelope, error: typeof code === 'string' ? code : 'LEGACY_ADMISSION_FAILED' }, []);
  } finally {
    port?.close();
  }
}
