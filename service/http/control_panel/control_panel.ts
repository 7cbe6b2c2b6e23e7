import type { FastifyInstance } from 'fastify';
import type { ServiceState } from '../../state/service_state';
import { serveDevices } from './devices';
import { serveEntitlements } from './entitlements';
import { serveOwned } from './owned';
import { ControlPanel } from './panel';
import { serveRoomManagement } from './room_management';
import { serveSignIn } from './sign_in';
import { serveStore } from './store';

/** The API for accounts. A new group of requests needs a file of its own and a line here. */
export async function serveControlPanel(http: FastifyInstance, state: ServiceState): Promise<void> {
  await http.register(
    async (scope) => {
      const panel = new ControlPanel(scope, state);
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
