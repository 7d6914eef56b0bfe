/*
 * Shows in the DOM how presenters and compositions behave when driven through the hooks. The first
 * two tests render a small screen several times and compare the text in its container with the
 * calls counted on the stores' destroy spies. The last test needs no screen: it calls the view
 * properties of a presenter directly and checks the MobX-State-Tree form behind them.
 */
import { observer } from 'mobx-react-lite';
import { types } from 'mobx-state-tree';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';

import type { StorePublicApi } from '../contracts';
import { createOptionalPlainFieldModel } from '../forms/createFieldModel';
import { createReferenceFieldModel } from '../forms/createReferenceFieldModel';
import { FeatureComposition } from './FeatureComposition';
import { usePropsView, useStoreComposition } from './hooks';
import { PropsViewBuilder, StaticPropsViewBuilder } from './PropsViewBuilder';

type NameStore = StorePublicApi<{ name: string }>;
const createStore = (name: string) => ({ state: { name }, executableActions: {}, destroy: vi.fn() });

/** Renders a component again and again with other properties. */
function createScreen<Props extends object>(Component: (props: Props) => React.ReactNode) {
  const container = document.createElement('main');
  const root = createRoot(container);
  return {
    container,
    // flushSync commits the render before it returns, so the checks can read the text and the
    // spies on the next line without waiting.
    render: (props: Props) => flushSync(() => root.render(<Component {...props} />)),
    leave: () => flushSync(() => root.unmount()),
  };
}

class NamePresenter extends PropsViewBuilder<NameStore> {
  private readonly greeting: string;
  constructor({ store, greeting }: { store: NameStore; greeting: string }) {
    super({ store });
    this.greeting = greeting;
  }
  createPropsView() {
    return { text: `${this.greeting} ${this.store.state.name}` };
  }
}
class RootNamePresenter extends StaticPropsViewBuilder<NameStore> {
  createPropsView() {
    return { text: this.store.state.name };
  }
}

test('a store lives as long as a presenter works with it', () => {
  const [ann, bo, root] = [createStore('Ann'), createStore('Bo'), createStore('root')];
  const screen = createScreen(({ store, greeting }: { store: NameStore; greeting: string }) => {
    const { text } = usePropsView(NamePresenter, { store, greeting });
    return `${text}, ${usePropsView(RootNamePresenter, { store: root }).text}`;
  });
  screen.render({ store: ann, greeting: 'Hello' });
  screen.render({ store: ann, greeting: 'Good-bye' }); // another presenter, the same store
  // The second presenter adds itself as an owner before the first one leaves, so the count for
  // Ann's store goes 1, 2, 1 and doesn't reach the 0 at which a store is destroyed.
  expect([screen.container.textContent, ann.destroy.mock.calls.length]).toEqual(['Good-bye Ann, root', 0]);

  screen.render({ store: bo, greeting: 'Hello' });
  // Here the store itself changed, so Ann's store loses its last owner.
  expect([ann.destroy.mock.calls.length, bo.destroy.mock.calls.length]).toEqual([1, 0]);
  screen.leave();
  // Unmounting ends the presenter of Bo's store, while the root store stays at 0 because the
  // static presenter's init registers no owner.
  expect([ann, bo, root].map(({ destroy }) => destroy.mock.calls.length)).toEqual([1, 1, 0]);
});

const ChatForm = observer(function ChatForm({ title, size }: { title: string; size: number }) {
  return `${title} ${size}`;
});
const features = { chat: { Component: ChatForm } };

class ChatComposition extends FeatureComposition<NameStore, typeof features> {
  createComposition() {
    return { Form: this.createFeatureWrapper(this.features.chat.Component, { title: 'preset', size: 1 }) };
  }
  createPropsView() {
    return { name: this.store.state.name };
  }
}

test('a composition stays while its store and features do, and presets what the screen may override', () => {
  const store = createStore('Ann');
  const results = new Set<unknown>();
  const screen = createScreen((_props: { round: number }) => {
    // The factory is a new function on each render, which must not count as a change: the
    // composition depends on the store, the features and the dependencies.
    const result = useStoreComposition((parts) => new ChatComposition(parts), { store, features });
    results.add(result);
    return <result.composition.Form title={result.propsView.name} />;
  });
  screen.render({ round: 1 });
  screen.render({ round: 2 });
  // The set compares by identity, so a size of 1 means that both rounds got the same result
  // object. In the text, the title from the screen wins over 'preset', while size keeps its preset
  // 1.
  expect([screen.container.textContent, results.size]).toEqual(['Ann 1', 1]);
  expect(new ChatComposition({ store, features }).getComposition().Form.displayName).toBe('FeatureWrapper(ChatForm)');
  screen.leave();
  expect(store.destroy).toHaveBeenCalledOnce();
});

test('fields reach the view in its own terms: mapped values, the id of a reference, texts for known errors', () => {
  const Room = types.model({ id: types.identifier });
  const Form = types.model({
    rooms: types.array(Room),
    room: createReferenceFieldModel(Room, { initialValue: undefined }),
    volume: createOptionalPlainFieldModel(types.number, { initialValue: 0.5 }),
  });
  const form = Form.create({ rooms: [{ id: '1' }, { id: '2' }] });
  class FormPresenter extends PropsViewBuilder<StorePublicApi, string> {
    protected override readonly errorMessages = { ROOM_IS_FULL: 'The room is full' };
    createPropsView() {
      return {
        room: this.parseReferenceFormFieldToPropsView(form.room.getField(), {
          // A field without a room yields undefined, shown as 'none'; the other direction turns
          // 'none' back into undefined.
          parseValueToView: (id) => id ?? 'none',
          parseValueToStore: (id: string) => (id === 'none' ? undefined : id),
        }),
        volume: this.parseStateFieldToPropsView(form.volume.getField(), {
          // 0.5 shows as '50 %'. On the way back parseFloat stops at the space, so '75 %' gives 75
          // and then 0.75.
          parseValueToView: (value) => `${value * 100} %`,
          parseValueToStore: (text: string) => parseFloat(text) / 100,
        }),
      };
    }
  }
  const { room, volume } = new FormPresenter({ store: createStore('') }).getPropsView();
  volume.onChange('75 %');
  expect([volume.getValue(), form.volume.value, room.getValue()]).toEqual(['75 %', 0.75, 'none']);
  room.onChange('2');
  expect([room.getValue(), form.room.value]).toEqual(['2', form.rooms[1]]);
  form.room.setServerError('ROOM_IS_FULL');
  expect([room.getError(), room.hasServerError()]).toEqual(['The room is full', true]);
  form.room.setServerError('SOMETHING_NEW');
  // A code without a text yields undefined, yet the field still counts as invalid, so a view can't
  // rely on the text alone to detect an error.
  expect([room.getError(), room.hasValid()]).toEqual([undefined, false]);
});
