/*
 * Shows the bound fields as one form whose values live in MobX boxes. The checkbox and the switch
 * share a box, so clearing the checkbox also turns the switch off and disables it.
 */
import { observable, runInAction } from 'mobx';
import { useState } from 'react';

import { BoundCheckbox, BoundSelect, BoundTextField, BoundToggleSwitch } from './BoundFields';

/** Stands for a form field of a store. */
function createBinding<Value>(initial: Value) {
  const value = observable.box(initial);
  return { getValue: () => value.get(), onChange: (next: Value) => runInAction(() => value.set(next)) };
}

export function Form() {
  // Made in the initialiser, the boxes outlive each render; made in the body, they would lose what
  // was entered.
  const [{ subject, language, isRecorded }] = useState(() => ({
    subject: createBinding('Weekly meeting'),
    language: createBinding('en'),
    isRecorded: createBinding(true),
  }));
  // Passed on as a function, so the subject is read by the field that calls it, and that field
  // follows it.
  const getError = () => (subject.getValue() === '' ? 'EMPTY' : undefined);
  return (
    <div style={{ width: 280 }}>
      <BoundTextField
        {...subject}
        label="Subject"
        isRequired
        getError={getError}
        hasValid={() => !getError()}
        getFieldErrorText={() => 'Enter a subject'}
      />
      <BoundSelect
        {...language}
        label="Language"
        options={[
          { id: 'en', name: 'English' },
          { id: 'de', name: 'Deutsch' },
        ]}
      />
      <BoundCheckbox {...isRecorded} label="Record the conference" />
      <BoundToggleSwitch
        {...isRecorded}
        label="Send the record by mail"
        disabledTitle="Nothing is recorded"
        hasDisabled={() => !isRecorded.getValue()}
      />
    </div>
  );
}
