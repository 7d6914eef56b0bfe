/*
 * Builds a store whose one action prepares an email invitation and opens it. The action reads the
 * user and the room, asks the server for the PIN, fills the template and hands the result to the
 * core API. The model holds only a pending flag, which keeps a second run from starting meanwhile.
 */
import { type AbortableRequest, createCancelError } from '@pelora/async';
import { mayAnswerLater } from '@pelora/fetch-json';
import { AsyncExecutableAction, Store } from '@pelora/framework';
import { type Instance, types } from 'mobx-state-tree';

import { formatEmailInvitation } from './formatEmailInvitation';
import type { EmailInvitationCoreApi, EmailInvitationServerApi } from './ports';

const EmailInvitationModel = types.model('EmailInvitation', { isPending: false }).actions((self) => ({
  setPending(isPending: boolean) {
    self.isPending = isPending;
  },
}));

type Dependencies = { coreApi: EmailInvitationCoreApi; serverApi: EmailInvitationServerApi };
type Context = { instance: Instance<typeof EmailInvitationModel>; dependencies: Dependencies };

export type EmailInvitationStore = ReturnType<typeof createEmailInvitationStore>;

class SendEmailInvitationAction extends AsyncExecutableAction<Context> {
  override canExecute(): boolean {
    const { userName, conference } = this.dependencies.coreApi.getData();
    return userName !== '' && conference !== '' && !this.instance.isPending;
  }

  protected override beforeRun(): void {
    this.instance.setPending(true);
  }

  protected run(): AbortableRequest<void> {
    const { coreApi, serverApi } = this.dependencies;
    // Read once, so a room or name that changes during the request doesn't get into this
    // invitation.
    const data = coreApi.getData();
    // A copy, so later changes to the template don't reach this run. `undefined` stays
    // `undefined`, and the formatter then takes its default.
    const template = structuredClone(coreApi.getEmailInvitationTemplate());
    let request: ReturnType<EmailInvitationServerApi['getConferenceDetails']> | undefined;
    let isAborted = false;

    const readPin = async () => {
      request = serverApi.getConferenceDetails({ conference: data.conference, serverUrl: data.serverUrl });
      return (await request.promise).pin;
    };
    const invite = async () => {
      coreApi.loadError.hide();
      const pin = await readPin().catch((error: unknown) => {
        // Only a PIN that is needed and may still come later stops the invitation. With `needsPin`
        // false, a failed request gives `undefined` and the mail opens without a PIN.
        if (!coreApi.needsPin || !mayAnswerLater(error)) return undefined;
        coreApi.loadError.show();
        throw error;
      });
      // An abort may come after the PIN was read, or its rejection may have become `undefined`
      // above. Neither may open a mail.
      if (isAborted) throw createCancelError('SendEmailInvitationAction');
      coreApi.openEmailInvitation(formatEmailInvitation({ ...data, pin }, template));
    };
    const abort = () => {
      isAborted = true;
      request?.abort();
    };
    // `invite` runs up to the server request before it first waits, so `abort` finds `request`
    // set.
    return { promise: invite(), abort };
  }

  protected override handleFinallyAction(): void {
    this.instance.setPending(false);
  }
}

export function createEmailInvitationStore(dependencies: Dependencies) {
  return new Store(() => EmailInvitationModel.create(), {
    dependencies,
    executableActionFactories: { invite: (context: Context) => new SendEmailInvitationAction(context) },
    reactions: [],
    instanceToPublicAPI: (model) => ({ hasPending: () => model.isPending }),
  }).getPublicAPI();
}
