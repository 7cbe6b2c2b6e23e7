import type { FastifyInstance } from 'fastify';
import type { Session } from '../../requests/session';
import type { ServiceState } from '../../state/service_state';
import { serveDevices } from './devices';
import { serveEntitlements } from './entitlements';
import { serveOwned } from './owned';
import { ControlPanel } from './panel';
import { serveRoomManagement } from './room_management';
import { serveSignIn } from './sign_in';
import { serveStore } from './store';

/** The API for accounts. To add a group of requests, put it into a new file and register it here. */
export async function serveControlPanel(
  http: FastifyInstance,
  state: ServiceState,
  clients: ReadonlySet<Session>,
): Promise<void> {
  await http.register(
    async (scope) => {
      const panel = new ControlPanel(scope, state, clients);
      serveSignIn(panel);
      serveDevices(panel);
      serveEntitlements(panel);
      serveOwned(panel);
      serveStore(panel);
      serveRoomManagement(panel);
    },
    { prefix: '/v1/cp' },
  );
}
