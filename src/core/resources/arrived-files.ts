import { ListenerMap } from '../observation/listener-list';

/** Told when a download has brought a file, under the address from which views load it. */
export const arrivedFiles = new ListenerMap<string, []>();
