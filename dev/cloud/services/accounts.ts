/*
 * Players sign in with an e-mail address and a password, or renew with the tokens of an earlier
 * session; both ways end in `createSession`, which issues a new set of three tokens. A renewal
 * needs a session token and a refresh token of the same account. Refused attempts are reported to
 * the cloud and answered with a JSON error.
 */
import { deploymentSettings } from '../../../src/core/environment/deployment-settings';
import { decodeText } from '../../../src/core/utils/decode-text';
import { md5 } from '../../../src/core/utils/md5';
import { readBody } from '../read-body';
import type { StandInCloud } from '../stand-in-cloud';
import type { CloudContext } from '../tokens';

export interface Account {
  userId: string;
  licenseId: string;
  email: string;
  password: string;
  /** Is offered the examples, and may switch environments. */
  isStaff?: boolean;
}

export const demoAccount: Account = {
  userId: 'user-demo',
  licenseId: 'seat-demo',
  email: 'demo@example.com',
  password: 'little-planets',
};

export const staffAccount: Account = {
  userId: 'user-staff',
  licenseId: 'seat-staff',
  email: 'staff@korvel.example',
  password: 'backstage-pass',
  isStaff: true,
};

/** What a player says of itself. */
interface Device {
  /** Empty for a browser that has none. */
  deviceId: string;
  deviceName: string;
  application: string;
  version: string;
}

type SignIn = Device & { userName: string; pwd: string };
type Renewal = Device & { licenseToken: string; refreshToken: string };

/** Signs players in and renews their sessions. */
export class Accounts {
  /**
   * Searched anew at each request, so an account that is added here can sign in at once.
   */
  readonly all = [demoAccount, staffAccount];
  /**
   * While this is true, a successful renewal spends its refresh token, and a client that loses the
   * reply can't renew with the old one again.
   */
  takesRefreshTokensOnce = true;

  constructor(private readonly cloud: StandInCloud) {
    cloud
      .routes('playerApi')
      .post('/license/login', (context) => this.signIn(context))
      .post(deploymentSettings.sessionRenewalPath, (context) => this.renew(context));
  }

  find(userId: string | undefined): Account | undefined {
    return this.all.find((account) => account.userId === userId);
  }

  /** The three tokens that a sign-in gives. */
  createSession(account = demoAccount, environment = 'prod', device: Partial<Device> = {}) {
    const { userId, licenseId, email, isStaff = false } = account;
    // The same user and deviceId give the same identifier at each sign-in and renewal: "player-"
    // and the first eight characters of the hash. A missing deviceId counts as an empty one.
    const playerId = `player-${md5(`${userId} ${device.deviceId ?? ''}`).slice(0, 8)}`;
    // `||` rather than `??`, so that an empty name gets the fallback too.
    const computerName = decodeText(device.deviceName || 'Unnamed player');
    const caller = { userId, licenseId, environment, playerId, computerName };
    const { tokens } = this.cloud;
    return {
      licenseToken: tokens.issue('session', {
        ...caller,
        sub: licenseId,
        email,
        canSwitchEnvironment: isStaff,
      }),
      refreshToken: tokens.issue('refresh', caller),
      apiToken: tokens.issue('api', { ...caller, mode: 'license' }),
    };
  }

  private async signIn(context: CloudContext): Promise<Response> {
    // Only these two members are required. Where the device's members are missing, the fallbacks
    // in `createSession` apply.
    const body = await readBody<SignIn>(context, 'userName', 'pwd');
    const account = this.all.find(({ email }) => email === body.userName);
    if (!account || account.password !== body.pwd) {
      this.cloud.report(`refused the sign-in of ${body.userName}`);
      return refusal(1001, 'Sign-in failed', 'The e-mail address or the password is wrong.');
    }
    this.cloud.report(`${account.email} signed in`);
    return context.json(this.createSession(account, context.env.environments[0], body));
  }

  private async renew(context: CloudContext): Promise<Response> {
    const body = await readBody<Renewal>(context, 'licenseToken', 'refreshToken');
    const { tokens } = this.cloud;
    const session = tokens.read('session', body.licenseToken, context.env);
    const refresh = tokens.read('refresh', body.refreshToken, context.env);
    const account = this.find(session?.userId);
    // An unreadable session token leaves the userId undefined, which matches no account. The
    // second test also catches an unreadable refresh token, so `refresh` is certain to exist
    // below.
    if (!account || refresh?.userId !== account.userId) {
      this.cloud.report('refused to renew a session');
      return refusal(1002, 'Session ended', 'Please sign in again.');
    }
    // This comes after the checks, so that a refused renewal doesn't use up the refresh token.
    if (this.takesRefreshTokensOnce) tokens.spend(refresh);
    // The environment is taken from the refresh token, not from the host as at sign-in, so a
    // renewed session stays in the environment it began in.
    return context.json(this.createSession(account, refresh.environment, body));
  }
}

/**
 * Both kinds of refusal have status 400; the errorCode tells them apart, 1001 for a failed sign-in
 * and 1002 for a failed renewal.
 */
function refusal(errorCode: number, errorTitle: string, errorMessage: string): Response {
  const texts = { errorTitle, errorMessage, errorShortMessage: errorTitle };
  return Response.json({ errorCode, errorLevel: 'error', ...texts }, { status: 400 });
}
