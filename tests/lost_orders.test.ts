/*
 * Puts an HTTP proxy between the app's account code and a separate service process, so that a
 * reply can be lost after the service has done the work. The test orders the same product twice,
 * first with the reply replaced by a timeout, then with it passed on, and compares the wallet
 * balance after each attempt. The switch timesOut is shared between the test and the proxy.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SeparateService, startSeparateService } from '../service/test_process';
import { account } from '../src/account/account';
import { passwordSignIn } from '../src/account/sign_in/sign_in';
import { placeOrder, purchaseRequest } from '../src/account/store/ordering';
import { store } from '../src/account/store/store';
import { setPlatform } from '../src/platform/platform';
import { wallet } from '../src/session/wallet';
import { nodePlatform } from './node_platform';

let service: SeparateService;
/**
 * Whether the proxy in front of the service reports a timeout even
 * though the service has carried out the order.
 */
let timesOut = false;

/**
 * Forwards the method, path, body and two headers. An empty body is left out, since fetch throws
 * if a GET request has one.
 */
const proxy = createServer(async (request, reply) => {
  const { method = 'GET', url = '/', headers } = request;
  const body = await text(request);
  const { authorization = '', 'content-type': type = '' } = headers;
  const response = await fetch(`${service.url}${url}`, {
    method,
    headers: { authorization, ...(type && { 'content-type': type }) },
    ...(body && { body }),
  });
  const responseText = await response.text();
  // Decided only after the service's response has been read in full, so the order is complete by
  // the time the app is told of a timeout.
  const isLost = timesOut && url.includes('/service-orders/redeem');
  reply.writeHead(isLost ? 504 : response.status, { 'content-type': 'application/json' });
  reply.end(isLost ? JSON.stringify({ ok: false, error: 'UPSTREAM_TIMEOUT' }) : responseText);
});

beforeAll(async () => {
  service = await startSeparateService();
  // Port 0 lets the system choose a free port, which is known only once the server is listening.
  proxy.listen(0, '127.0.0.1');
  await once(proxy, 'listening');
  const { port } = proxy.address() as AddressInfo;
  setPlatform(nodePlatform({ url: `http://127.0.0.1:${port}` }));
}, 60_000);

afterAll(async () => {
  proxy.close();
  await service.close();
});

test('an order is paid only once if the proxy timed out, but the service carried it out', async () => {
  expect(await passwordSignIn('sultan@example.com', 'sultan-1234')).toBeUndefined();
  await account.refresh();
  await store.open();
  const before = wallet.balance!;
  const product = store.products.find(({ id }) => id === 'name-vip')!;
  // Builds a new request each time from the same product and details, as if the user tried again.
  const order = () => placeOrder(purchaseRequest(product, 'm1', { nickname: 'Moonlight' }));

  timesOut = true;
  expect(await order()).toMatchObject({ done: false });
  // The app believes that the order failed, so it has to fetch the balance again to see the
  // payment.
  await store.refreshAfterChange();
  const after = wallet.balance!;
  expect(after).toBeLessThan(before);

  timesOut = false;
  // The retry must deliver the result of the order, including a non-empty password, without
  // lowering the balance again.
  expect(await order()).toMatchObject({ done: true, password: expect.stringMatching(/./) });
  await store.refreshAfterChange();
  expect(wallet.balance).toBe(after);
});
