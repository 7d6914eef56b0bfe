import { ExpandableListDivider, List } from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { CallHistoryResultItem, CallHistoryRow } from '../../call-history';
import type { CallEntryPoints } from '../../calls';
import type { ConnectionState } from '../../connection';
import { ContactsList } from '../../contacts';
import { formatCountTitle, useMessages } from '../../shared';
import type { DialedValueAutocomplete } from '../autocomplete/createDialedValueAutocomplete';

export type AutocompleteResultsProps = Pick<
  CallEntryPoints,
  'callToServerByHistoryItem' | 'callToServerByNumberWithConditionalConfirm'
> & {
  userConnectionStateStore: ConnectionState;
  connectionSettingsStore: { readonly sipServerUrl?: string; readonly isRegisteredUser: boolean };
  hasBusyOutgoingCall: () => boolean;
};

function Section({ title, count, children }: { title: MessageDescriptor; count: number; children: ReactNode }) {
  const formatMessage = useMessages();
  return (
    <ExpandableListDivider active title={formatCountTitle(formatMessage(title), count)}>
      {count > 0 && children}
    </ExpandableListDivider>
  );
}

/** What matches the dial field's text. A click on a row calls. */
export const AutocompleteResults = observer(function AutocompleteResults({
  filteredContacts: { callHistory, contacts, addressBook },
  userConnectionStateStore: { state },
  connectionSettingsStore: { sipServerUrl, isRegisteredUser },
  ...props
}: AutocompleteResultsProps & Pick<DialedValueAutocomplete, 'filteredContacts'>) {
  const isBusyOutgoingCall = props.hasBusyOutgoingCall();
  const contactRows = {
    isBusyOutgoingCall,
    isShowStatus: isRegisteredUser,
    onClick: ({ number }: { number: string }) => void props.callToServerByNumberWithConditionalConfirm(number),
  };
  return (
    <>
      <Section title={messagesDescriptors.callHistory} count={callHistory.length}>
        <List dense>
          {callHistory.map((item) => (
            <CallHistoryRow
              key={item.id}
              callInfo={item}
              user={state.getUser()}
              displayName={state.getDisplayName()}
              serverUrlUser={sipServerUrl}
              isBusyOutgoingCall={isBusyOutgoingCall}
              callToServer={props.callToServerByHistoryItem}
              ItemCallHistory={CallHistoryResultItem}
            />
          ))}
        </List>
      </Section>
      <Section title={messagesDescriptors.contacts} count={contacts.length}>
        <ContactsList contacts={contacts} {...contactRows} />
      </Section>
      <Section title={messagesDescriptors.addressBook} count={addressBook.length}>
        <ContactsList contacts={addressBook} {...contactRows} />
      </Section>
    </>
  );
});
