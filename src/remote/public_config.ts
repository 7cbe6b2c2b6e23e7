import { platform } from '../platform/platform';
import { plainHttp } from './plain_http';

/** The configuration that the API server publishes for all clients, as it was sent. */
export async function fetchPublicConfig(): Promise<unknown> {
  return JSON.parse(await plainHttp.get(`${platform.network.servers.api}/v1/public/config`));
}
