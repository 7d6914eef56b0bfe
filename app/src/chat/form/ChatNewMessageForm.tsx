import {
  EmojiPickerFull,
  Fab,
  getEmojiRecord,
  Menu,
  MessageForm,
  useFocus,
  useFormatMessage,
} from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, type Ref, useState } from 'react';

import { ChatMessageFormPresenter, type MessageFormProps } from './ChatMessageFormPresenter';
import type { ChatMessageFormStore } from './createChatMessageFormStore';
import { MESSAGE_MAX_LENGTH } from './formModels';
import { PollForm } from './PollForm';

type WithPolls = { isPollsEnabled?: boolean };
type PopOverProps = {
  icon: string;
  title: string;
  isOpen: boolean;
  setOpen: (isOpen: boolean) => void;
  children: ReactNode;
};

const POP_OVER_DISTANCE = 30;

function PopOver({ icon, title, isOpen, setOpen, children }: PopOverProps) {
  return (
    <Menu
      placement="top-start"
      offsetAlong={POP_OVER_DISTANCE}
      parentOpen={isOpen}
      setParentOpen={setOpen}
      renderAnchor={({ isActive, toggle }) => (
        <Fab flat smallest color="hint" icon={icon} title={title} active={isActive} onClick={toggle} />
      )}
    >
      {children}
    </Menu>
  );
}

function ChatEmojiPicker({ onSelect }: { onSelect: (character: string) => void }) {
  return <EmojiPickerFull onSelect={(name) => onSelect(getEmojiRecord(name)?.staticSource ?? '')} />;
}

const ChatMessageInput = observer(function ChatMessageInput({
  getFields,
  onSendMessage,
  inputRef,
  children,
}: MessageFormProps & { inputRef: Ref<HTMLTextAreaElement>; children: ReactNode }) {
  const formatMessage = useFormatMessage();
  const { getValue, onChange } = getFields().getTextMessageField();
  return (
    <MessageForm
      value={getValue()}
      placeholder={formatMessage(texts.chatTextareaPlaceholder)}
      maxInputLength={MESSAGE_MAX_LENGTH}
      forwardedRef={inputRef}
      onChange={onChange}
      onSend={onSendMessage}
    >
      {children}
    </MessageForm>
  );
});

function ChatInputMenu({ isPollsEnabled, ...form }: MessageFormProps & WithPolls) {
  const formatMessage = useFormatMessage();
  const { elementRef: inputRef, setFocus } = useFocus<HTMLTextAreaElement>();
  const [isPollOpen, setPollOpen] = useState(false);
  const [isEmojiOpen, setEmojiOpen] = useState(false);
  const sendPoll = () => {
    form.onSendPoll();
    setPollOpen(false);
    setEmojiOpen(false);
  };
  const addEmoji = (character: string) => {
    setEmojiOpen(false);
    form.getFields().applyToTextMessageField(character);
    setFocus();
  };
  return (
    <ChatMessageInput {...form} inputRef={inputRef}>
      {isPollsEnabled && (
        <PopOver icon="add_chart" title={formatMessage(texts.chatAddPoll)} isOpen={isPollOpen} setOpen={setPollOpen}>
          <PollForm fields={form.getFields()} onSubmit={sendPoll} />
        </PopOver>
      )}
      <PopOver
        icon="emoji_emotions"
        title={formatMessage(texts.chatSelectEmoji)}
        isOpen={isEmojiOpen}
        setOpen={setEmojiOpen}
      >
        <ChatEmojiPicker onSelect={addEmoji} />
      </PopOver>
    </ChatMessageInput>
  );
}

export function ChatNewMessageForm({ messageForm, isPollsEnabled }: WithPolls & { messageForm: ChatMessageFormStore }) {
  const form = usePropsView(ChatMessageFormPresenter, { store: messageForm });
  return <ChatInputMenu {...form} isPollsEnabled={isPollsEnabled} />;
}
