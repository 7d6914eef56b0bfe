// A small feature made as the client's screens are: a store with a form and a list, a presenter and a component. Whoever
// writes a new one can begin here.
import { createAbortableRequest, isCancelError } from '@pelora/async';
import { requiredFieldRule } from '@pelora/validation-rules';
import { observer } from 'mobx-react-lite';
import { types } from 'mobx-state-tree';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import {
  createFieldsModel,
  createFormModel,
  createPaginatedDataModel,
  createValidatedFieldModel,
  PaginationSyncReaction,
  PropsViewBuilder,
  SaveFormAction,
  Store,
  usePropsView,
  withRememberedState,
  type PageRequest,
} from './index';

type ContactData = { id: string; name: string };

/** Keeps its contacts in memory and answers in the next task. */
class ContactServer {
  /**
   * Read inside the delayed work, so what counts is its value when the answer is made, not when
   * the request is.
   */
  refusesNames = false;
  private readonly contacts = ['Ann', 'Bo', 'Cleo', 'Anton'].map((name, index) => ({ id: String(index), name }));

  /**
   * An arrow property, because the store receives it as a bare function and `this` must still be
   * the server.
   */
  getContacts = ({ offset, limit, search }: PageRequest) =>
    this.answer(() => {
      // An empty search keeps all contacts, since every string includes the empty one.
      const found = this.contacts.filter(({ name }) => name.toLowerCase().includes(search.toLowerCase()));
      // With four contacts and a limit of 2, offset 0 gives 4 > 2, so there is more; offset 2
      // gives 4 > 4, so that page is the last.
      return { data: found.slice(offset, offset + limit), isNextPageAvailable: found.length > offset + limit };
    });

  addContact = ({ name }: { name: string }) =>
    this.answer(() => {
      if (this.refusesNames) throw new Error('NAME_IS_TAKEN');
      // The length before the push is a free id, as nothing is ever removed: the fifth contact
      // gets "4".
      this.contacts.push({ id: String(this.contacts.length), name });
    });

  /**
   * The work runs after the timer, so an error it throws rejects the request instead of reaching
   * the caller directly.
   */
  private answer<Answer>(work: () => Answer) {
    return createAbortableRequest(async () => {
      await new Promise((resolve) => setTimeout(resolve));
      return work();
    });
  }
}

const ContactList = types
  .model({ items: types.array(types.model({ id: types.identifier, name: '' })) })
  .actions((self) => ({
    // Appends, so a further page lands below those already shown. A new search needs `reset`
    // first, or old rows would stay and a repeated identifier would make the tree library throw.
    fill(items: ContactData[]) {
      self.items.push(...items);
    },
    reset() {
      self.items.clear();
    },
  }));

const ContactFields = withRememberedState(
  createFieldsModel({
    name: createValidatedFieldModel(types.string, { initialValue: '', getRules: () => [requiredFieldRule] }),
  }),
);

/**
 * Both parts default to an empty snapshot, which is what lets the store call `create({})`.
 */
const ContactsModel = types.model({
  list: types.optional(createPaginatedDataModel(ContactList), {}),
  form: types.optional(createFormModel(ContactFields, { withoutExternalSync: true }), {}),
});

function createContactsStore(server: ContactServer, notify: (text: string) => void) {
  const coreApi = {
    // An empty text stands for no notice, so a new message replaces the old one through the same
    // callback.
    hideAllNotifications: () => notify(''),
    showFailedNotifications: () => notify('The contacts are not available'),
    showSuccessSavingForm: () => notify('Saved'),
    showFailedToSaveFormError: () => notify('Not saved'),
  };
  return new Store(() => ContactsModel.create({}), {
    executableActionFactories: {
      // The action gets only the form's part of the model, while the reaction below gets only the
      // list's.
      addContact: ({ instance }) =>
        new SaveFormAction({
          instance: instance.form,
          dependencies: { coreApi, serverApi: { setData: server.addContact, hasAbortedError: isCancelError } },
        }),
    },
    reactions: [
      ({ instance }) =>
        new PaginationSyncReaction(
          {
            instance: instance.list,
            dependencies: { coreApi, serverApi: { getData: server.getContacts, hasAbortedError: isCancelError } },
          },
          { limit: 2, searchDebounceMs: 0 },
        ),
    ],
    // Functions instead of values: each read then happens while the component renders, where MobX
    // can track it.
    instanceToPublicAPI: ({ list, form }) => ({
      getContacts: () => list.data.items,
      hasMore: () => list.isLoadMoreAvailable,
      loadMore: () => list.setLoadMoreInProgress(),
      getSearch: () => list.searchQuery,
      search: (text: string) => list.setSearchQuery(text),
      hasSaveInProgress: () => form.isSaveInProgress,
      getNameField: () => form.fields.name.getField(),
    }),
  }).getPublicAPI();
}
type ContactsStore = ReturnType<typeof createContactsStore>;

class ContactsPresenter extends PropsViewBuilder<ContactsStore, string> {
  /**
   * Maps the code of a broken rule to the text that the alert shows.
   */
  protected override readonly errorMessages = { FIELD_IS_REQUIRED: 'Enter a name' };

  createPropsView() {
    const { state, executableActions } = this.store;
    return {
      getContacts: state.getContacts,
      hasMore: state.hasMore,
      loadMore: state.loadMore,
      getSearch: state.getSearch,
      search: state.search,
      name: this.parseFormFieldToPropsView(state.getNameField()),
      hasSaveInProgress: state.hasSaveInProgress,
      add: this.parseExecutableActionToPropsView(executableActions.addContact),
    };
  }
}

/**
 * Without `observer` the getters called below would not be tracked, and changes in the store would
 * not render the screen again.
 */
const ContactsScreen = observer(function ContactsScreen({ store }: { store: ContactsStore }) {
  const view = usePropsView(ContactsPresenter, { store });
  return (
    <>
      <input aria-label="Search" value={view.getSearch()} onChange={({ target }) => view.search(target.value)} />
      <ul>
        {view.getContacts().map(({ id, name }) => (
          <li key={id}>{name}</li>
        ))}
      </ul>
      {view.hasMore() && <button onClick={view.loadMore}>More</button>}
      <input
        aria-label="Name"
        value={view.name.getValue()}
        disabled={view.hasSaveInProgress()}
        onChange={({ target }) => view.name.onChange(target.value)}
      />
      <p role="alert">{view.name.getError()}</p>
      <button disabled={view.add.hasDisabled()} onClick={() => view.add.onClick()}>
        Add
      </button>
    </>
  );
});

/**
 * Reads the page at the moment of the call, so it is handed to `poll` as a function and asked
 * again until the names fit.
 */
const contactNames = () =>
  page
    .getByRole('listitem')
    .elements()
    .map((item) => item.textContent);

test('a feature: its list loads and is searched, its form saves, and leaving the screen ends its store', async () => {
  const server = new ContactServer();
  let notice = '';
  const store = createContactsStore(server, (text) => (notice = text));
  const container = document.body.appendChild(document.createElement('main'));
  const root = createRoot(container);
  root.render(<ContactsScreen store={store} />);

  await expect.poll(contactNames).toEqual(['Ann', 'Bo']);
  await page.getByRole('button', { name: 'More' }).click();
  await expect.poll(contactNames).toEqual(['Ann', 'Bo', 'Cleo', 'Anton']);
  // Both pages are loaded, so the button is gone and not merely disabled.
  expect(page.getByRole('button', { name: 'More' }).elements()).toEqual([]);

  const add = page.getByRole('button', { name: 'Add' });
  await expect.element(add).toBeDisabled();
  await page.getByLabelText('Name').fill('Antonia');
  // Must be set before the click, since the server looks at it while it answers.
  server.refusesNames = true;
  await add.click();
  await expect.poll(() => notice).toBe('Not saved');
  server.refusesNames = false;
  // The name is not typed again: a failed save leaves the input in the form, ready for another
  // try.
  await add.click();
  await expect.poll(() => notice).toBe('Saved');
  await page.getByLabelText('Name').clear();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Enter a name');

  // Lower case on purpose. It matches "Anton" and the newly saved "Antonia" but not "Ann", and two
  // hits fill exactly one page.
  await page.getByLabelText('Search').fill('ant');
  await expect.poll(contactNames).toEqual(['Anton', 'Antonia']);

  root.unmount();
  await expect.poll(() => container.innerHTML).toBe('');
  // Nobody called `destroy` here: removing the component was enough to end the store, and its
  // guarded action now throws.
  expect(() => store.executableActions.addContact.execute()).toThrow('Store is destroyed');
  container.remove();
});
