import { platform } from '../platform/platform';
import { HttpMethod } from './http_method';

/** The configuration that the API server publishes for all clients, as it came. */
export async function fetchPublicConfig(): Promise<unknown> {
  return JSON.parse(await HttpMethod.get(`${platform.network.servers.api}/v1/public/config`));
}
