/*
 * Checks that the records hold their declared defaults once constructed, and that subscribers hear
 * of a later assignment.
 */
import { LocationInfo } from './location-info';
import { NetworkInfo } from './network-info';
import { TweetUser } from './tweet-user';

describe('observable records', () => {
  it('have their defaults from the start', () => {
    expect([new LocationInfo().latitude, new NetworkInfo().isOnline]).toEqual([0, false]);
  });

  it('tell of changes', () => {
    const user = new TweetUser();
    const names: string[] = [];
    user.subscribeToPropertyChanged('screenName', (name: string) => names.push(name));

    user.set('ada', 'Ada', 'https://example.com/ada.png');

    // `set` puts the @ before the screen name, but stores the profile name unchanged.
    expect([names, user.name]).toEqual([['@ada'], 'Ada']);
  });
});
