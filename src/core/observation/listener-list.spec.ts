import { ListenerList } from './listener-list';

it('calls who was subscribed when the delivery began and has not been removed since', () => {
  const list = new ListenerList<[]>();
  const heard: string[] = [];
  const [kept, removed, added] = ['kept', 'removed', 'added'].map((name) => () => heard.push(name));
  const once = () => {
    heard.push('once');
    list.add(added);
    list.removeFirst(once);
    list.removeAll(removed);
  };
  for (const listener of [once, kept, removed, removed]) {
    list.add(listener);
  }

  list.deliver();
  expect(heard.splice(0)).toEqual(['once', 'kept']);
  list.deliver();
  expect(heard).toEqual(['kept', 'added']);
});
