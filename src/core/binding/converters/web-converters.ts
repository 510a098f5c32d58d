/*
 * Builds web addresses from bound values. The base addresses come from the deployment settings and
 * are read once, when the module loads. Two of the methods only put text together; shortenURL
 * alone sends a request, so it alone is asynchronous and can fail with the network.
 */
import { Parameter } from '../../declaration/parameters';
import { deploymentSettings } from '../../environment/deployment-settings';
import { isPresent } from '../../utils/is-present';
import { md5 } from '../../utils/md5';
import { Converter, type Given } from './converter';

const { avatars, urlShortener, weatherIcons } = deploymentSettings;

export class ShortenURLConverter {
  /**
   * The host name is worked out while the class is being defined, so a setting that is no absolute
   * address makes loading the module fail.
   */
  @Converter({
    displayName: 'Shorten URL',
    description: `Shortens URL using ${new URL(urlShortener).hostname}`,
  })
  static async shortenURL(
    @Parameter({ name: 'longURL', displayName: 'Long URL', type: String })
    longURL: Given<string>,
  ): Promise<string> {
    if (!longURL) {
      return '';
    }
    // Encoding keeps characters such as & and # of the long address inside the url parameter.
    const response = await fetch(
      `${urlShortener}/api-create.php?url=${encodeURIComponent(longURL)}`,
    );
    // fetch also resolves for error statuses; without this check the body of an error reply would
    // be returned as the short address.
    if (!response.ok) {
      throw new Error(`The address could not be shortened (status ${response.status}).`);
    }
    return response.text();
  }
}

export class CodeToIconConverter {
  @Converter({
    displayName: 'Weather code to Icon',
    description: 'Converts a weather code from World Weather Online into an icon',
  })
  static codeToIcon(
    @Parameter({
      name: 'input',
      displayName: 'Input',
      description: 'The input value.',
      type: String,
    })
    input: Given<string>,
    @Parameter({
      name: 'iconPackage',
      displayName: 'Icon package',
      description: 'The graphic icon package to use',
      type: String,
    })
    iconPackage?: Given<string>,
  ): string {
    // With || an empty package name falls back too, while ?? replaces only an absent code. Code
    // 113 without a package ends in /Minimalist-White/113.png.
    return `${weatherIcons}/${iconPackage || 'Minimalist-White'}/${input ?? ''}.png`;
  }
}

export class GetAvatarConverter {
  @Converter({ displayName: 'Gravatar', description: 'Get Gravatar url from an email' })
  static getAvatar(
    @Parameter({
      name: 'email',
      displayName: 'Email',
      description: 'The email value',
      type: String,
    })
    email: Given<string>,
    @Parameter({
      name: 'size',
      displayName: 'Size',
      description: 'The desired size of the icon returned by Gravatar',
      type: Number,
    })
    size?: Given<number>,
    @Parameter({
      name: 'defaultImage',
      displayName: 'Default image type',
      description: 'The desired image type of the icon returned by Gravatar',
      type: String,
    })
    defaultImage?: Given<string>,
    @Parameter({
      name: 'forceDefault',
      displayName: 'Force Default Image',
      description: 'Force to use the default image returned by Gravatar',
      type: Boolean,
    })
    forceDefault?: Given<boolean>,
  ): string | null {
    if (!isPresent(email)) {
      return null;
    }
    // Absent options are dropped before encoding, which would turn undefined into a word. A size
    // of 80 with forceDefault and no image gives s=80&f=y; a false forceDefault is left out.
    const query = Object.entries({ s: size, d: defaultImage, f: forceDefault ? 'y' : null })
      .filter(([, value]) => isPresent(value) && value !== '')
      .map(([name, value]) => `${name}=${encodeURIComponent(value as string)}`)
      .join('&');
    return `${avatars}/avatar/${md5(email)}?${query}`;
  }
}
