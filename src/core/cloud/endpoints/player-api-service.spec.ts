import { PlayerEnvironment } from '../../environment/player-environment';
import { PlayerAPIService } from './player-api-service';

it('joins a path and its service with one slash', () => {
  const endpoints = ['diagnostic/initialize', '/diagnostic/initialize'].map((path) =>
    PlayerAPIService.getPlayerAPIEndpoint(path, PlayerEnvironment.Production),
  );
  const base = PlayerAPIService.getPlayerAPIUrl(PlayerEnvironment.Production);
  expect(endpoints).toEqual(Array(2).fill(`${base}/diagnostic/initialize`));
});
