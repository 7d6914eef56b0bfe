/*
 * Adds and removes accounts on the server with an API key in place of a user's token. The two
 * plain requests are wrapped by `replaceRun`, so that a call first passes through `logged`, which
 * writes the data, sends the request and writes its result or error. Logging leaves the outcome
 * alone: results are returned and errors thrown again.
 */
import type { JsonAnswer } from '@pelora/fetch-json';
import { maskLogSecrets } from '@pelora/features';

import { promised, replaceRun } from '../transport/operation';
import { getHeaders } from '../transport/requestConfig';

export type AccountRecord = { number: string } & Readonly<Record<string, unknown>>;
export type RemovedAccounts = { numbers: string[] } & Readonly<Record<string, unknown>>;

/**
 * `apiKey` goes into the headers and `data` into the body; `log` stays on the client.
 */
type Administration<Data> = { apiKey: string; data: Data; log?: (line: string) => void };

const requestAddAccount = promised('POST', '/api/v1/accounts', {
  headers: ({ apiKey }: Administration<AccountRecord>) => getHeaders({ apiKey }),
  body: ({ data }: Administration<AccountRecord>) => data,
  read: ({ json }: JsonAnswer<{ data: { account: AccountRecord } }>) => json.data.account,
});

const requestRemoveAccounts = promised('POST', '/api/v1/delete_accounts', {
  headers: ({ apiKey }: Administration<RemovedAccounts>) => getHeaders({ apiKey }),
  body: ({ data }: Administration<RemovedAccounts>) => data,
  read: ({ response }: JsonAnswer) => response,
});

export const accountAdministrationOperations = {
  requestAddAccount: replaceRun(requestAddAccount, (call: Parameters<typeof requestAddAccount>[0]) =>
    logged(`AddAccount ${call.data.number}`, call, () => requestAddAccount(call)),
  ),
  requestRemoveAccounts: replaceRun(
    requestRemoveAccounts,
    async (call: Parameters<typeof requestRemoveAccounts>[0]): Promise<void> => {
      // Awaited but not returned: callers learn that the removal succeeded and don't get the raw
      // response.
      await logged(`RemoveAccounts ${call.data.numbers.join(',')}`, call, () => requestRemoveAccounts(call));
    },
  ),
};

/** Tells `log` what is sent and what comes back, without the secrets. */
async function logged<Result>(
  name: string,
  { data, log }: Administration<unknown>,
  send: () => Promise<Result>,
): Promise<Result> {
  // Masking is applied to the finished line, name included. Without a `log` nothing is even turned
  // into text, as `?.` skips the arguments too.
  const write = (step: string, value: unknown) => log?.(maskLogSecrets(`${name} (${step}): ${JSON.stringify(value)}`));
  write('send', data);
  try {
    const result = await send();
    write('receive', result);
    return result;
  } catch (error) {
    write('error', error);
    throw error;
  }
}
