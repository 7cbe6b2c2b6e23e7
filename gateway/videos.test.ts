import { afterEach, expect, test } from 'vitest';
import { endAll, openGateway, startHttp } from './testing';

afterEach(endAll);

test('a player gets the part that it asks for, and only of videos', async () => {
  const api = await startHttp((request, response) => {
    const isVideo = request.url === '/a.webm';
    response.writeHead(request.headers.range ? 206 : 200, {
      'content-type': isVideo ? 'video/webm' : 'text/html',
      'content-range': 'bytes 2-4/9',
    });
    response.end(`part ${request.headers.range}`);
  });
  const gateway = await openGateway({ serviceUrl: api });
  const part = (url: string) =>
    fetch(`${gateway}/video?url=${encodeURIComponent(url)}`, { headers: { range: 'bytes=2-4' } });

  const video = await part(`${api}/a.webm`);
  expect(video.status).toBe(206);
  expect(video.headers.get('content-range')).toBe('bytes 2-4/9');
  expect(await video.text()).toBe('part bytes=2-4');
  expect((await part(`${api}/page`)).ok).toBe(false);
  expect((await part('https://127.0.0.1/a.webm')).status).toBe(403);
});
