/*
 * Keeps the search text and draws the field above whatever `children` returns for it, so a change
 * of the text redraws the list below. ParticipantsNote is the line of text that stands in for
 * missing rows.
 */
import './participants.css';

import { createBlock, FilterField, useFormatMessage } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { type ReactNode, useRef, useState } from 'react';

const block = createBlock('participants');

/** The search field, over what it searches. */
export function ParticipantsSearch({
  isIndented,
  children,
}: {
  isIndented: boolean;
  children: (filter: string) => ReactNode;
}) {
  const formatMessage = useFormatMessage();
  const [filter, setFilter] = useState('');
  const field = useRef<HTMLInputElement>(null);
  // Puts the focus back into the field after the click on the clear button, so one can type the
  // next search at once.
  const clear = () => {
    setFilter('');
    field.current?.focus();
  };
  return (
    <div className={block()}>
      <div className={block.element('search', { indented: isIndented })}>
        <FilterField
          value={filter}
          placeholder={formatMessage(texts.searchAmongParticipants)}
          forwardedRef={field}
          onChange={setFilter}
          onClickClear={clear}
        />
      </div>
      {children(filter)}
    </div>
  );
}

export function ParticipantsNote({ children }: { children: string }) {
  return <p className={block.element('note')}>{children}</p>;
}
