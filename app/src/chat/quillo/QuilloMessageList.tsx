/*
 * Shows the messages of the Quillo store in a scrolling panel, or a placeholder while there are
 * none. The list finds its store through `useQuillo`, so it has to be rendered inside
 * `QuilloProvider`.
 */
import { List, ListItem, Panel, PanelBlock, useFormatMessage } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { ChatPlaceholder } from '../panel/ChatPlaceholder';
import { useQuillo } from './QuilloProvider';

/**
 * MobX tracks what is read during this render, so a new `items` array draws the list again.
 */
const QuilloMessageList = observer(function QuilloMessageList() {
  const formatMessage = useFormatMessage();
  const messages = useQuillo().getMessages();
  if (messages.length === 0)
    return (
      <ChatPlaceholder>
        <code>{formatMessage(texts.noMessages)}</code>
      </ChatPlaceholder>
    );
  return (
    <List>
      {messages.map(({ id, text }) => (
        <ListItem key={id} readonly>
          {text}
        </ListItem>
      ))}
    </List>
  );
});

export function QuilloListAsideContent() {
  return (
    <Panel>
      <PanelBlock withScroll>
        <QuilloMessageList />
      </PanelBlock>
    </Panel>
  );
}
