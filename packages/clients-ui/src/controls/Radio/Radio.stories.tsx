/*
 * Shows radios as a group of which one is chosen, with and without descriptions. `Choice` keeps
 * the index of the chosen option and derives `checked` for each radio from it.
 */
import { useState } from 'react';

import type { RadioProps } from './Radio';
import { RadioField } from './RadioField';

/**
 * The options are spread first, so the group's own `name`, `checked` and `onChange` win over
 * theirs. Choosing the second option sets 1, which unchecks index 0 on the next render.
 */
function Choice({ name, options }: { name: string; options: RadioProps[] }) {
  const [chosen, setChosen] = useState(0);
  return (
    <div style={{ width: 280 }}>
      {options.map((option, index) => (
        <RadioField key={index} {...option} name={name} checked={index === chosen} onChange={() => setChosen(index)} />
      ))}
    </div>
  );
}

export const Plain = () => (
  <Choice
    name="access"
    options={[
      { label: 'Everybody may join' },
      { label: 'Only invited people' },
      { label: 'Only staff', disabled: true },
    ]}
  />
);

export const WithDescription = () => (
  <Choice
    name="mode"
    options={[
      { label: 'Discussion', description: 'Everybody can speak' },
      { label: 'Lecture', description: 'Others speak when the moderator gives them the word' },
    ]}
  />
);
