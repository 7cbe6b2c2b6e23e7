/** A website in its own process: sends its port to the parent, then serves until it is killed. */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createPng } from './testing_picture';

const PNG = createPng(1);
/**
 * The tests resolve elsewhere.test to this same site, so only /moved.png leads to a picture. The
 * other two lead to a loopback and a private address.
 */
const REDIRECTS: Record<string, string> = {
  '/moved.png': 'http://elsewhere.test/a.png',
  '/to-gateway.png': 'http://127.0.0.1/a.png',
  '/to-neighbour.png': 'http://neighbour.test/a.png',
};

const server = createServer(({ url = '', headers }, response) => {
  const location = REDIRECTS[url];
  if (headers['x-forwarded-for'])
    response.end('Only the service may receive the address of a client');
  else if (location) response.writeHead(302, { location }).end();
  else if (url === '/a.mp4') {
    response.writeHead(206, { 'content-type': 'video/mp4', 'content-range': 'bytes 0-3/9' });
    // These four bytes match the range 0-3 above. The first is zero, which the gateway accepts as
    // the start of a video.
    response.end('\0\0\0\x18');
  } else if (url === '/endless.png') {
    response.write(PNG);
    // The response is never ended, so a reader must stop by its own size limit.
    response.write(Buffer.alloc(10 * 1024 * 1024));
  } else if (url === '/newest') {
    // A missing header counts as `*`, so a client gets the PNG only if it lists its types without
    // AVIF or a wildcard.
    const acceptsAvif = /avif|\*/.test(headers.accept ?? '*');
    response.end(acceptsAvif ? '\0\0\0\x0cftypavif' : PNG);
  } else if (url === '/a.png') response.end(PNG);
  else if (url === '/a.svg') response.end('<svg xmlns="http://www.w3.org/2000/svg"/>');
  else response.end('<html>');
});

server.listen(0, '127.0.0.1', () => process.send!((server.address() as AddressInfo).port));
