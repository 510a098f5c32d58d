/*
 * Turns a tweet in the form of the service into a record with fields ready for display. The
 * constructor does the whole work once, with `toUser` for the people and `toElapsedText` for the
 * age. The feed later filters by `isReply` and `media`.
 */
import { Property } from '../../core/declaration/property';
import { isPresent } from '../../core/utils/is-present';
import { ObservableRecord } from '../../runtime/interface-assets/observable-record';
import { TweetUser } from '../../runtime/interface-assets/tweet-user';

interface StatusUser {
  screen_name: string;
  name: string;
  profile_image_url: string;
}

/** A tweet as the service sends it. */
export interface Status {
  user: StatusUser;
  text: string;
  created_at: string;
  entities?: { media?: { media_url?: string }[] };
  in_reply_to_screen_name?: string | null;
  retweeted_status?: { user: StatusUser } | null;
}

const text = { type: String, defaultValue: '', readOnly: true };
const flag = { type: Boolean, defaultValue: false, readOnly: true };

export class TweetItem extends ObservableRecord {
  static readonly className: string = 'TweetItem';

  @Property({ displayName: 'User name', type: TweetUser, readOnly: true }) author!: TweetUser;
  @Property({ displayName: 'Text', ...text }) text!: string;
  @Property({ displayName: 'Created at', ...text }) createdDate!: string;
  @Property({ displayName: 'Elapsed time', ...text }) elapsedDate!: string;
  @Property({ displayName: 'Media URL', ...text }) media!: string | null;
  @Property({ displayName: 'is Reply', ...flag }) isReply!: boolean;
  @Property({ displayName: 'is Retweet', ...flag }) isRetweet!: boolean;
  /** The user name of whom it retweets; empty for other tweets. */
  @Property({ displayName: 'Original author', ...text }) originalAuthor!: string;

  constructor(status: Status) {
    super();
    const { user, entities, retweeted_status: original } = status;
    // Entries without an address are dropped first, so that the last one left can be shown; a
    // tweet without media gets null.
    const media = (entities?.media ?? []).filter((entry) => entry.media_url);
    this.author = toUser(user);
    this.text = status.text;
    this.createdDate = status.created_at;
    // Measured once, when the record is made; it does not grow while the tweet is on display.
    this.elapsedDate = toElapsedText(Date.now() - Date.parse(status.created_at));
    this.media = media.at(-1)?.media_url ?? null;
    this.isReply = isPresent(status.in_reply_to_screen_name);
    this.isRetweet = isPresent(original);
    // Goes through `TweetUser` as the author does, so that both screen names have the same form.
    this.originalAuthor = original ? toUser(original.user).screenName : '';
  }
}

function toUser({ screen_name, name, profile_image_url }: StatusUser): TweetUser {
  const user = new TweetUser();
  user.set(screen_name, name, profile_image_url);
  return user;
}

/**
 * Ordered from long to short, because the first unit that fits is taken. A month counts as 30
 * days.
 */
const units = [
  ['month', 30 * 86_400],
  ['day', 86_400],
  ['hour', 3600],
  ['minute', 60],
] as const;

/**
 * Takes the longest unit that the time exceeds, not merely reaches: 60 seconds stay "60 seconds",
 * and 61 become "1 minute". The count is rounded, so 90 seconds are 1.5 and give "2 minutes". Up
 * to one second the unit is the second, and 0 stays in the singular.
 */
export function toElapsedText(milliseconds: number): string {
  const seconds = Math.round(milliseconds / 1000);
  const [unit, length] = units.find(([, length]) => seconds > length) ?? ['second', 1];
  const count = Math.round(seconds / length);
  return `${count} ${unit}${count > 1 ? 's' : ''}`;
}
