import { DialogService, type DialogRequest } from './dialog-service';
import { ErrorCode } from './error-code';
import { PlayerError } from './player-error';

let shown: DialogRequest[];

beforeEach(() => {
  shown = [];
  DialogService.dialogHandler = (request) => shown.push(request);
});

afterEach(() => {
  DialogService.dialogHandler = undefined;
});

/** What a reader of the message sees, and the elements that it made. */
function render({ message }: DialogRequest): { text: string; elements: string[] } {
  const { body } = new DOMParser().parseFromString(message, 'text/html');
  return {
    text: body.textContent,
    elements: [...body.querySelectorAll('*')].map(({ localName }) => localName),
  };
}

it('turns link markup into a link and shows the text around it as it was written', () => {
  DialogService.showDialog({
    title: 'Help',
    message:
      '<b>Ann & Bob</b>\nsee [URL=https://help.example/?a=1&b="2"]the <i>page</i>[/url] or call',
  });

  const [request] = shown;
  expect(request.isHtml).toBe(true);
  expect(render(request)).toEqual({
    text: '<b>Ann & Bob</b>see the <i>page</i> or call',
    elements: ['br', 'a'],
  });
  const link = new DOMParser().parseFromString(request.message, 'text/html').querySelector('a');
  expect(link).toMatchObject({
    href: 'https://help.example/?a=1&b=%222%22',
    target: '_blank',
    rel: 'noopener',
  });
});

it.each(['no markup', '[url=javascript:alert(1)]here[/url]', '[url=https://help.example]open'])(
  'leaves "%s" a plain text',
  (message) => {
    const request = { title: '', message };

    DialogService.showDialog(request);

    expect(shown).toEqual([request]);
  },
);

it('keeps the markup of a message that is HTML, its links included', () => {
  DialogService.showDialog({
    title: '',
    message: '<p>[url=mailto:help@korvel.example]<b>Write</b>[/url]</p>',
    isHtml: true,
  });

  expect(render(shown[0])).toEqual({ text: 'Write', elements: ['p', 'a', 'b'] });
});

it('shows names and error texts literally, also in an HTML dialog', () => {
  const error = new PlayerError(ErrorCode.JobXpNotFound_11003);
  const xpName = '<img src=x onerror="alert(1)">';

  DialogService.showError(error, undefined, { xpName }, true);
  DialogService.showError(new Error(xpName), undefined, undefined, true);

  expect(render(shown[0])).toEqual({ text: `Cannot find experience '${xpName}'`, elements: [] });
  expect(render(shown[1]).text).toContain(xpName);
  expect(render(shown[1]).elements).not.toContain('img');
});

it('shows the code of an error, and nothing without an error', () => {
  DialogService.showError(undefined);
  DialogService.showError(new PlayerError(ErrorCode.ExperienceDownloadFailed_20405));
  DialogService.showError(ErrorCode.UpdatePlayerFailed_20301);
  DialogService.showError(new Error('broken'));

  expect(shown.map(({ code }) => code)).toEqual([20405, '20301', undefined]);
});
