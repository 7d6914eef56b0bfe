/*
 * Mounts a bound text field inside the state switch and drives both from one MobX store. The steps
 * build on each other: the error has to be seen before typing can be shown to clear it, and saving
 * comes last.
 */
import { observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { FormContentStateSwitch } from '../../blocks/ContentStateSwitch/ContentStateSwitch';
import { mount } from '../../testing';
import { BoundTextField } from './BoundFields';

test('a form follows its store: the value, what is wrong with it, and the saving', async () => {
  const store = observable<{ pin: string; error?: string; isSaving: boolean }>({
    pin: '12',
    error: 'TOO_SHORT',
    isSaving: false,
  });
  mount(
    <FormContentStateSwitch
      hasSavingLoader={() => store.isSaving}
      savingLoader="Saving…"
      fields={
        <BoundTextField
          label="PIN"
          getValue={() => store.pin}
          onChange={(pin) => runInAction(() => Object.assign(store, { pin, error: undefined }))}
          getError={() => store.error}
          hasValid={() => !store.error}
          getFieldErrorText={(error) => `Wrong: ${error}`}
        />
      }
    />,
  );
  const field = page.getByRole('textbox', { name: 'PIN' });
  const message = page.getByText('Wrong: TOO_SHORT');
  // The error is in the store from the start, but the field holds it back until the first blur, so
  // a click alone shows nothing.
  await field.click();
  await expect.element(message).not.toBeInTheDocument();
  await userEvent.tab();
  await expect.element(message).toBeVisible();
  await field.fill('1234');
  await expect.element(field).toHaveValue('1234');
  await expect.element(message).not.toBeInTheDocument();

  // Only the store changes here, with no new mount or props, and the field must stay visible
  // beside the loader.
  runInAction(() => {
    store.isSaving = true;
  });
  await expect.element(page.getByText('Saving…')).toBeVisible();
  await expect.element(field).toBeVisible();
});
