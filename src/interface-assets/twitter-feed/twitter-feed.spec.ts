import { useStandInCloud } from '../../testing/stand-ins/stand-in-cloud';
import { TestStage } from '../../testing/test-stage';
import { toElapsedText } from './tweet-item';
import { TwitterFeed } from './twitter-feed';

async function create(properties = {}) {
  const cloud = useStandInCloud();
  const stage = TestStage.open();
  // The second entry has no address, so the feed must fall back on the first.
  const photo = { entities: { media: [{ media_url: 'moon.jpg' }, {}] } };
  cloud.socialProxy.post('#moon rises');
  cloud.socialProxy.post('#moon again', { ...photo, in_reply_to_screen_name: 'ann' });
  cloud.socialProxy.post('#moon photo', photo);
  cloud.socialProxy.post('#mars is red');
  const type = TwitterFeed.className;
  const feed = await stage.add<TwitterFeed>({ type, name: 'Feed', properties });
  const texts = () => feed.tweetList.map(({ text }) => text);
  return { cloud, stage, clock: stage.clock, feed, texts };
}

it.each([
  [{ showReply: false, tweetFilter: 'onlyWithMedia' }, ['#moon photo']],
  [{ tweetFilter: 'onlyWithText' }, ['#moon rises']],
])('shows with %j only %j', async (settings, shown) => {
  const { clock, feed, texts } = await create({ tag: '#moon', ...settings });
  await clock.until(() => feed.tweetCount > 0);
  expect(texts()).toEqual(shown);
  expect(feed.tweetList[0].author.screenName).toBe('@stargazer');
});

it.each([
  [{}, '&lang=en'],
  [{ resultType: 'recent', resultLanguage: 'all' }, '&result_type=recent'],
  [{ resultLanguage: 'a&b' }, '&lang=a%26b'],
])('asks with %j for %s', async (settings, query) => {
  const { cloud, clock, feed } = await create(settings);
  feed.searchTweets('#a b');
  // The same query again changes no setting, so one request is expected in the end.
  feed.searchTweets('#a b');
  await clock.until(() => cloud.requests.at(-1)?.status === 200);
  expect(cloud.requests.map(({ url }) => new URL(url).search)).toEqual([`?q=%23a%20b${query}`]);
});

it('keeps its tweets through a late answer and a refusal, and turns to the next page', async () => {
  const { cloud, stage, clock, feed, texts } = await create();
  cloud.socialProxy.pageSize = 2;
  // Holds back the answers about mars, so that they come after those about the moon.
  cloud.fail({ delay: 5000 }, { only: /mars/ });
  feed.setTag('#mars');
  const late = feed.update();
  feed.setTag('#moon');
  await clock.until(() => feed.tweetCount > 0);
  // By now the query is another one, so this answer must not replace the tweets on display.
  await clock.complete(late);
  stage.triggers.length = 0;
  cloud.fail({ status: 429 }, { times: 1 });
  // The refused search is announced, but then raises neither a result nor an empty result, and the
  // tweets stay.
  await clock.complete(feed.update());
  expect(texts()).toEqual(['#moon rises', '#moon again']);
  expect(stage.triggers).toEqual(['Feed: searchInProgressEvent']);

  // The next page is still known after the refusal, and it replaces the first page instead of
  // adding to it.
  await clock.complete(feed.getMoreTweets());
  expect([texts(), feed.tweetList[0].media]).toEqual([['#moon photo'], 'moon.jpg']);
});

it.each([
  [0, '0 second'],
  [60, '60 seconds'],
  [61, '1 minute'],
  [90, '2 minutes'],
  [86_400, '24 hours'],
  [36 * 3600, '2 days'],
  [31 * 86_400, '1 month'],
])('calls %i seconds "%s"', (seconds, text) => {
  expect(toElapsedText(seconds * 1000)).toBe(text);
});
