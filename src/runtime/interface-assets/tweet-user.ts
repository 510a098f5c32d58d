import { Property } from '../../core/declaration/property';
import { ObservableRecord } from './observable-record';

/** The author of a post in a social feed. */
export class TweetUser extends ObservableRecord {
  static readonly className: string = 'TweetUser';

  @Property({ displayName: 'User name', type: String, defaultValue: '', readOnly: true })
  screenName!: string;

  @Property({ displayName: 'Profile name', type: String, defaultValue: '', readOnly: true })
  name!: string;

  @Property({ displayName: 'Profile image URL', type: String, defaultValue: '', readOnly: true })
  profileImageUrl!: string;

  set(screenName: string, name: string, profileImageUrl: string): void {
    this.screenName = `@${screenName}`;
    this.name = name;
    this.profileImageUrl = profileImageUrl;
  }
}

/** Published plug-ins know the class by this name too. */
export { TweetUser as TwitterUser };
