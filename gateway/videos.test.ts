/*
 * Each test puts a gateway in front of a small HTTP service and fetches that service's replies
 * through `/video`. The service controls the status, content type and first bytes, which together
 * decide whether the gateway forwards a reply or answers with a failure.
 */
import { afterEach, expect, test } from 'vitest';
import { cleanUp, openGateway, startHttp } from './testing';

afterEach(cleanUp);

test('forwards requests for a part of a video, but not of other files', async () => {
  const api = await startHttp((request, response) => {
    const isVideo = request.url === '/a.webm';
    response.writeHead(request.headers.range ? 206 : 200, {
      'content-type': isVideo ? 'video/webm' : 'text/html',
      'content-range': 'bytes 2-4/9',
    });
    // Repeats the range as the service received it, so the body proves that the gateway passed it
    // on. Such text passes as a video only because the range starts after byte 0, where the
    // gateway doesn't check the content.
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
  // Same host as the service, but another scheme and port.
  expect((await part('https://127.0.0.1/a.webm')).status).toBe(403);
});

test.each([
  ['Video/MP4; codecs="avc1, mp4a"', 'Video/MP4'],
  ['video/mp4; a=b, text/html', 'video/mp4'],
  ['video/mp4, text/html', null],
  ['text/html, video/mp4', null],
])(
  'serves only videos, and removes parameters from their content type (%s: %s)',
  async (contentType, type) => {
    const serviceUrl = await startHttp((_request, response) => {
      // The leading zero byte passes the check of the content, so only the content type decides.
      response.writeHead(200, { 'content-type': contentType }).end('\0\0\0\x18ftyp<script>');
    });
    const gateway = await openGateway({ serviceUrl });
    const reply = await fetch(`${gateway}/video?url=${encodeURIComponent(serviceUrl)}`);
    expect(reply.ok ? reply.headers.get('content-type') : null).toBe(type);
  },
);

test.each([
  ['\0\0\0\x18ftypmp42', true],
  ['\x1a\x45\xdf\xa3webm', true],
  ['#EXTM3U\n#EXTINF:4,\nhttps://pieces.test/1.mp4', false],
  ['\xef\xbb\xbf#EXTM3U', false],
  ['<MPD><BaseURL>https://pieces.test/</BaseURL></MPD>', false],
  ['', false],
])(
  'forwards videos, but not playlists with the content type of a video (content %j: %s)',
  async (content, isPassedOn) => {
    const serviceUrl = await startHttp(({ headers }, response) => {
      response.writeHead(headers.range ? 206 : 200, { 'content-type': 'video/mp4' });
      // Latin-1 writes one byte per character. In UTF-8, `\xef` would become two bytes and the
      // byte order mark would be wrong.
      response.end(content, 'latin1');
    });
    const gateway = await openGateway({ serviceUrl });
    // All four can include the start of the file, even the last 500 bytes if the file is shorter.
    // So the gateway must check the first byte each time.
    for (const range of [undefined, 'bytes=0-', 'bytes=0-1', 'bytes=-500']) {
      const reply = await fetch(`${gateway}/video?url=${encodeURIComponent(serviceUrl)}`, {
        headers: { ...(range && { range }) },
      });
      // Compares the content too, since the gateway takes the first chunk off the stream for its
      // check and must put it back.
      expect(
        reply.ok && Buffer.from(await reply.arrayBuffer()).toString('latin1') === content,
        range,
      ).toBe(isPassedOn);
    }
  },
);
