import './notices.css';

import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { Heading, Icon, Link, Text, useFormatMessage, WidgetCard } from '@pelora/clients-ui';
import { BackoffRequester } from '@pelora/timeout-requester';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { msPerMinute, msPerSecond } from '@pelora/utils';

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
  const [validator] = useState(() => createServerValidatorStore({ serverApi }));
  const serverUrl = getServerUrl()?.trim();
  useEffect(() => {
    if (!serverUrl) return undefined;
    const { validateServer } = validator.executableActions;
    // A server that is being updated is away, and may want a newer client once it is back.
    const nextTry = new BackoffRequester(10 * msPerSecond, 5 * msPerMinute);
    const validate = () => validateServer.execute({ serverUrl }, { onError: () => nextTry.request(validate) });
    validate();
    return () => {
      nextTry.cancelRequest();
      validateServer.cancel();
    };
  }, [validator, serverUrl]);
  useEffect(() => () => validator.destroy(), [validator]);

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
