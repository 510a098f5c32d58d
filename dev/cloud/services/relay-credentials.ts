import type { StandInCloud } from '../stand-in-cloud';

/** What a player shows to the relay: two texts that it only passes on, here tokens of the kind "relay". */
export class RelayCredentials {
  constructor(cloud: StandInCloud) {
    const { tokens } = cloud;
    cloud.routes('playerApi').post('/details/user/zorvanet', (context) => {
      const { userId, environment } = tokens.authorize(context);
      const email = cloud.accounts.find(userId)?.email;
      return context.json({
        credentials: tokens.issue('relay', { userId, environment }),
        email: tokens.issue('relay', { email, environment }),
        // The player asks again after this time, and must do so before they end.
        expirationDelay: tokens.lifetimes.relay * 900,
      });
    });
  }
}
