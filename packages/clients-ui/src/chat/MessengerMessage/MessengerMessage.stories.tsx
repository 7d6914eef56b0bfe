/*
 * Draws the chat parts together for viewing: a filled Messenger, and the form alone, once with two
 * lines of text and once disabled. The messages go through a local wrapper that gives them a copy
 * button.
 */
import { IconButton } from '../../buttons/IconButton/IconButton';
import { UserAvatar } from '../../people/UserAvatar/UserAvatar';
import { CopyTextAction } from '../CopyTextAction/CopyTextAction';
import { MessageForm } from '../MessageForm/MessageForm';
import { MessageList, Messenger } from '../Messenger/Messenger';
import { MessengerMessage, type MessengerMessageProps } from './MessengerMessage';

/**
 * Children are narrowed to a string because the same value is drawn and passed on as decodedText.
 * The props are spread after renderCopyTextAction, so a caller's own one wins.
 */
function Message({ children, ...props }: Partial<MessengerMessageProps> & { children: string }) {
  return (
    <MessengerMessage
      renderCopyTextAction={() => (
        <CopyTextAction decodedText={children} copyTextTitle="Copy text" copiedMessage="Copied" />
      )}
      {...props}
    >
      {children}
    </MessengerMessage>
  );
}

/**
 * The second message passes no avatar and so shows the person icon. The form's value is fixed at
 * empty with no onChange, so typed text doesn't stay.
 */
export const Chat = () => (
  <div style={{ width: 360, height: 440 }}>
    <Messenger>
      <MessageList>
        <Message showAvatar avatar={<UserAvatar>MK</UserAvatar>} author="Maria Kern" date="12/04/2025, 10:31">
          Good morning! The room opens at 10:45.
        </Message>
        <Message showAvatar author="Ole" date="12/04/2025, 10:32">
          Thanks
        </Message>
        <Message
          showAvatar
          avatar={<UserAvatar>AB</UserAvatar>}
          author="Ann Berg"
          date="12/04/2025, 10:34"
          deleteButton
          deleteButtonTitle="Delete message"
        >
          I have put the minutes of our last meeting into the shared folder, together with the plan for spring.
        </Message>
      </MessageList>
      <MessageForm placeholder="Your message..." value="">
        <IconButton icon="mood" title="Emoji" />
      </MessageForm>
    </Messenger>
  </div>
);

/**
 * The first value stands in braces because \n in a quoted JSX attribute would stay a backslash and
 * an n.
 */
export const Form = () => (
  <div style={{ width: 360 }}>
    <MessageForm placeholder="Your message..." value={'One line\nand another'} />
    <MessageForm placeholder="Your message..." disabled />
  </div>
);
