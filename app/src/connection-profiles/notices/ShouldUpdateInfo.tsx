/*
 * Asks the server at the given address how it lets users sign in, and shows a banner when the
 * answer calls for a newer client. An effect runs the check for the current address and repeats it
 * after growing pauses until that answer comes. Being an observer, the component renders again
 * when the validator's state or an observable read by getServerUrl changes, and a new address
 * restarts the effect.
 */
import './notices.css';

import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { Heading, Icon, Link, Text, useFormatMessage, WidgetCard } from '@pelora/clients-ui';
import { BackoffRequester } from '@pelora/timeout-requester';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { msPerMinute } from '@pelora/utils';

import { createServerValidatorStore, type ServerIpApi } from '../checks/createServerValidatorStore';

export type ShouldUpdateInfoProps = {
  serverApi: ServerIpApi;
  getServerUrl: () => string | undefined;
  /** Without it the banner has no link. */
  downloadUrl?: string;
};

/** Shows where the server has a way of signing in that only a newer client offers. */
export const ShouldUpdateInfo = observer(function ShouldUpdateInfo({
  serverApi,
  getServerUrl,
  downloadUrl,
}: ShouldUpdateInfoProps) {
  const formatMessage = useFormatMessage();
  // Created in the initializer, so that one validator lasts as long as the component; a serverApi
  // passed in later is not taken up.
  const [validator] = useState(() => createServerValidatorStore({ serverApi }));
  const serverUrl = getServerUrl()?.trim();
  useEffect(() => {
    if (!serverUrl) return undefined;
    const { validateServer } = validator.executableActions;
    // The server may be updated at any time, and be away meanwhile.
    const nextTry = new BackoffRequester(msPerMinute, 10 * msPerMinute);
    // The next try is planned when a check ends, whether it succeeded or failed, so checks of one
    // address don't overlap.
    const validate = () => validateServer.execute({ serverUrl }, { onFinally: validateLater });
    function validateLater() {
      // Ends the loop: once the server is known to need a newer client, no further request is
      // planned.
      if (!validator.state.hasLoginPasswordPlusOAuth()) nextTry.request(validate);
    }
    validate();
    // Runs on a change of address and on unmounting. It stops both the waiting try and the running
    // check, so that neither goes on for the old address.
    return () => {
      nextTry.cancelRequest();
      validateServer.cancel();
    };
  }, [validator, serverUrl]);
  useEffect(() => () => validator.destroy(), [validator]);

  // The address is tested too, because the validator may still hold the last server's result when
  // the address has become empty.
  if (!serverUrl || !validator.state.hasLoginPasswordPlusOAuth()) return null;
  return (
    <div className="should-update-info" role="status">
      <WidgetCard backgroundColor="accent" size="small">
        <Heading type="widget" icon={<Icon icon="warning" size="small" />}>
          {formatMessage(texts.clientUpdateRequiredTitle)}
        </Heading>
        <Text>
          {formatMessage(texts.clientUpdateRequiredDescription)}{' '}
          {downloadUrl && (
            <Link type="linkText" size="small" href={downloadUrl}>
              {formatMessage(texts.downloadNewClientVersion)}
            </Link>
          )}
        </Text>
      </WidgetCard>
    </div>
  );
});
