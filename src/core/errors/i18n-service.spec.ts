import { ErrorCode } from './error-code';
import { I18nService } from './i18n-service';
import { PlayerError } from './player-error';

const typeError = Object.assign(new TypeError('x is not a function'), { stack: '' });

it.each([
  {
    given: 'a code without texts',
    value: ErrorCode.XPAuthorizationRequired_20202,
    texts: {
      title: 'Unknown error',
      message: 'Error code 20202',
      shortMessage: 'Error code 20202',
    },
  },
  {
    given: 'nothing',
    value: undefined,
    texts: { title: 'Unknown error', message: 'Error code 0', shortMessage: 'Error code 0' },
  },
  {
    given: 'a code whose placeholder has no value',
    value: ErrorCode.JobXpNotFound_11003,
    texts: {
      title: 'Player Agent error',
      message: "Cannot find experience '{data.xpName}'",
      shortMessage: "Cannot find experience '{data.xpName}'",
    },
  },
  {
    given: 'an error with data',
    value: new PlayerError(ErrorCode.ExperienceConversionFailed_20402),
    data: { xpName: 'Museum & Co' },
    texts: {
      title: 'Experience loading error',
      message:
        'This experience appears to require an older version of Player. Please contact our Support Team.',
      shortMessage: "experience 'Museum & Co' cannot be played.",
    },
  },
  {
    given: 'any other failure',
    value: typeError,
    texts: {
      title: 'Unknown error',
      message: 'TypeError: x is not a function',
      shortMessage: 'TypeError: x is not a function',
    },
  },
])('finds the texts of $given', ({ value, data, texts }) => {
  expect(I18nService.getErrorMessages(value, data)).toEqual({ icon: undefined, ...texts });
});

it('fills each placeholder on its own, along its path', () => {
  const data = { error: { message: 'offline' }, tries: 0 };

  expect(
    I18nService.format('{data.error.message} {data.error.code.name} {data.tries} {tries}', data),
  ).toBe('offline {data.error.code.name} 0 {tries}');
});
