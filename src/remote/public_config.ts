import { platform } from '../platform/platform';
import { plainHttp } from './plain_http';

/** Loads the configuration that the API server publishes for all clients, without interpreting it. */
export async function fetchPublicConfig(): Promise<unknown> {
  return JSON.parse(await plainHttp.get(`${platform.network.servers.api}/v1/public/config`));
}
