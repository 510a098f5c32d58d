import { parseJobArgumentsString } from './job-arguments';

it.each([
  [undefined, undefined],
  [
    'id=42&force=TRUE&name=My%20film&now=False',
    { id: '42', force: true, name: 'My film', now: false },
  ],
  ['id=1&id=2', { id: '2' }],
])('reads "%s"', (text, values) => {
  expect(parseJobArgumentsString(text)).toEqual(values);
});
