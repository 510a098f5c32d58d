import { getPlatformTraits } from './platform-traits';

it.each([undefined, '', 'constructor', 'toaster'])(
  'takes the device %j for a packaged one that can do nothing special',
  (platform) => {
    expect(getPlatformTraits(platform)).toMatchObject({
      isPackaged: true,
      bringsKeyboard: false,
      hasKeyboardChoice: false,
      closesAfterExperience: 'by choice',
      contentPrefix: '',
    });
  },
);
