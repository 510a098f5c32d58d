import type { AccountInfo } from '../../core/cloud/cloud-records';
import type { PlayerEnvironment } from '../../core/environment/player-environment';
import { DatabaseService } from '../../core/storage/database-service';
import { readClaims } from './token-claims';

/** The tables of the session token and of the refresh token. */
type TokenTable = 'kvl' | 'refresh';

/** Takes its place in the line at once, and gives the release when its turn has come. */
type Mutex = () => Promise<() => void>;

interface SessionClaims {
  sub: string;
  userId: string;
  email: string;
  playerId: string;
  canSwitchEnvironment: boolean;
  computerName: string;
}

const letters = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ';
const shortestPiece = 10;
const shortestKey = 5;

const mutexes = new Map<TokenTable, Mutex>();

/** Keeps the tokens of a session in pieces under random keys, whose lengths give their order. */
export class TokenStore {
  /** Empty when none is stored. */
  static getTokenFromDB(name: TokenTable, environment: PlayerEnvironment): Promise<string> {
    const database = DatabaseService.tokensDB(environment);
    const table = database[name];
    return withLocks([name], () =>
      database.transaction('r', table, async () => {
        const [keys, pieces] = await Promise.all([
          table.toCollection().primaryKeys(),
          table.toArray(),
        ]);
        return keys
          .map((key, index) => ({ place: key.length, piece: pieces[index] }))
          .sort((a, b) => a.place - b.place)
          .map(({ piece }) => piece)
          .join('');
      }),
    );
  }

  /** Replaces both tokens, or neither. */
  static setTokenInDB(
    sessionToken: string,
    refreshToken: string,
    environment: PlayerEnvironment,
  ): Promise<void> {
    const database = DatabaseService.tokensDB(environment);
    const replace = async (name: TokenTable, token: string) => {
      const pieces = TokenStore.splitRandomly(token);
      const keys = pieces.map((_, index) => TokenStore.generateRandomWord(shortestKey + index));
      await database[name].clear();
      await database[name].bulkAdd(pieces, keys);
    };
    return withLocks(['kvl', 'refresh'], () =>
      database.transaction('rw', database.kvl, database.refresh, async () => {
        await replace('kvl', sessionToken);
        await replace('refresh', refreshToken);
      }),
    );
  }

  static deleteTokenFromDB(
    name: TokenTable,
    environment: PlayerEnvironment,
    takesLock = true,
  ): Promise<void> {
    const clear = () => DatabaseService.tokensDB(environment)[name].clear();
    return takesLock ? withLocks([name], clear) : clear();
  }

  /** The account of the stored session; nothing when nobody is signed in. */
  static async getAccountInfo(environment: PlayerEnvironment): Promise<AccountInfo | undefined> {
    return TokenStore.readAccountInfo(await TokenStore.getTokenFromDB('kvl', environment));
  }

  static readAccountInfo(sessionToken?: string | null): AccountInfo | undefined {
    if (!sessionToken) {
      return undefined;
    }
    const claims = readClaims<SessionClaims>(sessionToken);
    return {
      licenseId: claims.sub,
      userId: claims.userId,
      userMail: claims.email,
      playerId: claims.playerId,
      expirationDate: claims.exp === undefined ? undefined : new Date(claims.exp * 1000),
      canSwitchEnvironment: claims.canSwitchEnvironment,
      computerName: claims.computerName,
    };
  }

  static splitRandomly(text: string): string[] {
    const third = text.length / 3;
    const longestPiece = Math.max(third > shortestPiece ? third : text.length, shortestPiece);
    const pieces: string[] = [];
    for (let start = 0; start < text.length;) {
      const end = start + Math.floor(drawBetween(shortestPiece, longestPiece));
      pieces.push(text.slice(start, end));
      start = end;
    }
    return pieces;
  }

  static generateRandomWord(minimumLength: number, maximumLength = minimumLength): string {
    const length = Math.ceil(drawBetween(minimumLength, maximumLength));
    const drawLetter = () => letters[Math.floor(drawBetween(0, letters.length))];
    return Array.from({ length }, drawLetter).join('');
  }

  static getMutex(name: TokenTable): Mutex {
    const mutex = mutexes.get(name) ?? createMutex();
    mutexes.set(name, mutex);
    return mutex;
  }
}

/** `navigator.locks` is offered only to secure origins, which a packaged player need not be. */
function createMutex(): Mutex {
  let last: Promise<void> = Promise.resolve();
  return () =>
    new Promise((grant) => {
      last = last.then(() => new Promise((release) => grant(release)));
    });
}

/** Asks for all locks at once, so that nothing that comes later slips in between. */
async function withLocks<Result>(
  names: TokenTable[],
  operation: () => Promise<Result>,
): Promise<Result> {
  const releases = await Promise.all(names.map((name) => TokenStore.getMutex(name)()));
  try {
    return await operation();
  } finally {
    releases.forEach((release) => release());
  }
}

function drawBetween(minimum: number, maximum: number): number {
  const [random] = crypto.getRandomValues(new Uint32Array(1));
  return minimum + (random / 2 ** 32) * (maximum - minimum);
}
