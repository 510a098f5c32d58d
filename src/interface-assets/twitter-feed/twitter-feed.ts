/*
 * Searches tweets through the social proxy and keeps those that pass the filters. Writing a
 * setting through its accessor goes to `#change`, which calls `update` if the stored value
 * differs; `update` builds a query and `#search` sends it. The answer to the latest query goes to
 * `#show`, which fills the list and remembers the query of the next page for `getMoreTweets`.
 * `#lastQuery` keeps late answers out, and one abort signal ends the requests when the element is
 * disposed.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isPresent } from '../../core/utils/is-present';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { askSocialProxy, toSocialProxyAddress } from '../shared/social-proxy';
import { type Status, TweetItem } from './tweet-item';

interface SearchAnswer {
  statuses?: Status[];
  search_metadata?: { next_results?: string };
}

/**
 * The stored fields, not the accessors: if `#change` wrote to `tag`, the setter would call
 * `#change` again without end.
 */
type Setting = '_tag' | '_showReply' | '_resultType' | '_tweetFilter' | '_resultLanguage';

const headers = {
  'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8',
  'Accept-Encoding': 'gzip',
};

/** The tweets that a search finds. Each change of a setting searches again. */
@Asset({ name: 'TwitterFeed', displayName: 'Twitter', behaviors: [] })
export class TwitterFeed extends KorvelElement {
  static override readonly className: string = 'TwitterFeed';

  @Property({
    displayName: 'Search query',
    description: 'the tag to search',
    type: String,
    defaultValue: '',
  })
  _tag!: string;

  @Property({
    displayName: 'Show replies',
    description: 'Show replies',
    type: Boolean,
    defaultValue: true,
  })
  _showReply!: boolean;

  @Property({
    displayName: 'Result type',
    description: 'Result Type : Mixed, Recent or Popular',
    type: String,
    defaultValue: 'Mixed',
  })
  _resultType!: string;

  @Property({
    displayName: 'Tweet filter',
    description: 'Filter : All Tweets, Only with Photo/Video or Only with Text',
    type: String,
    defaultValue: 'allTweets',
  })
  _tweetFilter!: string;

  @Property({
    displayName: 'Result language filter',
    description: 'Result language filter',
    type: String,
    defaultValue: 'en',
  })
  _resultLanguage!: string;

  @Property({
    displayName: 'Tweets',
    type: Array,
    itemType: TweetItem,
    defaultValue: [],
    readOnly: true,
  })
  tweetList!: TweetItem[];

  @Property({
    displayName: 'Tweet count',
    description: 'Tweet count',
    type: Number,
    defaultValue: 0,
  })
  tweetCount!: number;

  readonly #searchAddress = toSocialProxyAddress('twitter/search/tweets.json');
  readonly #life = new AbortController();
  /**
   * The query sent last; an answer to a different one is dropped.
   */
  #lastQuery = '';
  /**
   * Query of the page after the one on display; empty when there is none.
   */
  #nextPageQuery = '';

  get tag(): string {
    return this._tag;
  }

  set tag(value: string) {
    this.#change('_tag', value);
  }

  get showReply(): boolean {
    return this._showReply;
  }

  /**
   * Replies and the tweet filter are not part of the query. A change still searches again, because
   * the filters are applied when an answer is shown.
   */
  set showReply(value: boolean) {
    this.#change('_showReply', value);
  }

  get resultType(): string {
    return this._resultType;
  }

  set resultType(value: string) {
    this.#change('_resultType', value);
  }

  get tweetFilter(): string {
    return this._tweetFilter;
  }

  set tweetFilter(value: string) {
    this.#change('_tweetFilter', value);
  }

  get resultLanguage(): string {
    return this._resultLanguage;
  }

  set resultLanguage(value: string) {
    this.#change('_resultLanguage', value);
  }

  @Trigger({ name: 'searchInProgressEvent', displayName: 'Search in progress' })
  raiseSearchInProgress(): void {}

  @Trigger({ name: 'noResultEvent', displayName: 'No media returned' })
  raiseNoResult(): void {}

  @Trigger({ name: 'resultFoundEvent', displayName: 'Result found' })
  raiseResultFound(): void {}

  @Action({ displayName: 'Set Tag' })
  setTag(
    @Parameter({ name: 'tag', displayName: 'Tag', description: 'The new tag', type: String })
    value: string,
  ): void {
    this.tag = value;
  }

  @Action({ displayName: 'Set Show Reply' })
  setShowReply(
    @Parameter({ name: 'showReply', displayName: 'Show Reply', type: Boolean }) value: boolean,
  ): void {
    this.showReply = value;
  }

  @Action({ displayName: 'Set Result Type' })
  setResultType(
    @Parameter({
      name: 'resultType',
      displayName: 'Result Type',
      description: 'The new result type',
      type: String,
    })
    value: string,
  ): void {
    this.resultType = value;
  }

  @Action({ displayName: 'Set Tweet Filter' })
  setTweetFilter(
    @Parameter({
      name: 'tweetFilter',
      displayName: 'Tweet Filter',
      description: 'The new tweet filter',
      type: String,
    })
    value: string,
  ): void {
    this.tweetFilter = value;
  }

  @Action({ displayName: 'Set Result Language' })
  setResultLanguage(
    @Parameter({
      name: 'resultLanguage',
      displayName: 'Result Language',
      description: 'The new Result Language',
      type: String,
    })
    value: string,
  ): void {
    this.resultLanguage = value;
  }

  @Action({ displayName: 'New query', description: 'Enter new search term.' })
  searchTweets(
    @Parameter({ name: 'query', displayName: 'Query', type: String, defaultValue: '' })
    query: string,
  ): void {
    // Searches through the setter, so entering the same query twice sends one request; `update`
    // repeats a search on purpose.
    this.tag = query;
  }

  @Action({ displayName: 'Update' })
  async update(): Promise<void> {
    const { tag, resultType, resultLanguage } = this;
    // The text "null" counts as no tag. Nothing is sent or raised then, and the tweets on display
    // stay.
    if (!tag || tag === 'null') {
      return;
    }
    // A tag such as "#a b" must be encoded to "%23a%20b", as a bare "#" would end the query part
    // of the address.
    let query = `?q=${encodeURIComponent(tag)}`;
    // Just these lower-case names enter the query, so they need no encoding. Other values, the
    // default "Mixed" among them, leave the choice to the service.
    if (['mixed', 'recent', 'popular'].includes(resultType)) {
      query += `&result_type=${resultType}`;
    }
    if (isPresent(resultLanguage) && resultLanguage !== 'all') {
      query += `&lang=${encodeURIComponent(resultLanguage)}`;
    }
    await this.#search(query);
  }

  @Action({ displayName: 'Get more tweets' })
  async getMoreTweets(): Promise<void> {
    // The answer supplies this query whole, so the current settings are not added to it. After the
    // last page it is empty and nothing happens.
    if (this.#nextPageQuery) {
      await this.#search(this.#nextPageQuery);
    }
  }

  override dispose(): void {
    // The signal stays aborted for good, so a disposed element cannot search again.
    this.#life.abort();
    super.dispose();
  }

  #change<Name extends Setting>(setting: Name, value: this[Name]): void {
    const former = this[setting];
    this[setting] = value;
    // Reads the field again instead of testing the given value, so what counts is whether the
    // stored setting differs. The promise is not awaited, since `#search` catches a failed request
    // itself.
    if (this[setting] !== former) {
      void this.update();
    }
  }

  async #search(query: string): Promise<void> {
    // The query is appended as it is and has to bring its own "?".
    const address = this.#searchAddress + query;
    const { signal } = this.#life;
    console.debug(`Search tweets: ${address}`);
    // Must come before the trigger: if a reaction to it starts another search, that newer query
    // has to remain the last one.
    this.#lastQuery = query;
    this.raiseSearchInProgress();
    try {
      const answer: SearchAnswer = await (
        await askSocialProxy(address, { headers, signal })
      ).json();
      // Requests may be answered out of order. After a change from "#mars" to "#moon", a late
      // answer about mars fails this test and is ignored.
      if (query === this.#lastQuery) {
        this.#show(answer);
      }
    } catch (failure) {
      // A failed search keeps the tweets and the next page as they were. Requests ended by
      // `dispose` are expected to fail and are not reported.
      if (!signal.aborted) console.warn('Fail to search tweets.', failure);
    }
  }

  #show({ statuses, search_metadata }: SearchAnswer): void {
    const tweets = (statuses ?? []).map((status) => new TweetItem(status));
    // Taken from the answer before filtering, so there can be more to fetch even if the filters
    // hide this whole page.
    this.#nextPageQuery = search_metadata?.next_results ?? '';
    // Replies are hidden only by an explicit false. A tweet with media is dropped by
    // "onlyWithText", one without by "onlyWithMedia", and other filter values drop neither.
    this.tweetList = tweets.filter(
      ({ isReply, media }) =>
        (this.showReply !== false || !isReply) &&
        this.tweetFilter !== (media ? 'onlyWithText' : 'onlyWithMedia'),
    );
    // Counts what is shown, not what was found, so an answer whose tweets are all filtered out
    // raises the trigger for no result. List and count are set before either trigger.
    this.tweetCount = this.tweetList.length;
    if (this.tweetCount === 0) {
      this.raiseNoResult();
    } else {
      this.raiseResultFound();
    }
  }
}
