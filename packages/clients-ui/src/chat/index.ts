export { MessageForm, type MessageFormProps } from './MessageForm/MessageForm';
export { MessageList, type MessageListProps, Messenger } from './Messenger/Messenger';
export { CopyTextAction, type CopyTextActionProps } from './CopyTextAction/CopyTextAction';
export { MessengerMessage, type MessengerMessageProps } from './MessengerMessage/MessengerMessage';
