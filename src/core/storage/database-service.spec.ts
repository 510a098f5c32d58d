/*
 * Checks that a repeated call for one environment gives the same database object, and that names
 * outside production carry the environment's value, as in Agent_int.
 */
import { PlayerEnvironment } from '../environment/player-environment';
import { DatabaseService } from './database-service';

it('has databases of its own for each cloud environment, but one for logs', () => {
  const { agentDB, logsDB } = DatabaseService;
  expect(agentDB(PlayerEnvironment.Production).name).toBe('Agent');
  expect(agentDB(PlayerEnvironment.Integration).name).toBe('Agent_int');
  expect(agentDB(PlayerEnvironment.Integration)).toBe(agentDB(PlayerEnvironment.Integration));
  expect(logsDB.name).toBe('Logs');
});
