import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { endAll, openGateway, startHttp } from './testing';

const PNG = Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), Buffer.alloc(1_000)]);

let directory: string;
let asked: string[];
let api: string;

beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), 'pictures-'));
  asked = [];
  api = await startHttp((request, response) => {
    const path = request.url!;
    asked.push(path);
    response.setHeader('content-type', 'image/png');
    if (path === '/page.png') response.end('<html><script>alert(1)</script>');
    else if (path === '/none.png') response.writeHead(404).end(PNG);
    else setTimeout(() => response.end(PNG), 20);
  });
});

afterEach(async () => {
  await endAll();
  await rm(directory, { recursive: true, force: true });
});

async function open(pictureBytes?: number) {
  const gateway = await openGateway({ serviceUrl: api, pictureDirectory: directory, pictureBytes });
  return (path: string) => fetch(`${gateway}/picture?url=${encodeURIComponent(api + path)}`);
}

test('fetches a picture once, also for those who ask while it is on its way', async () => {
  const picture = await open();
  const replies = await Promise.all([picture('/a.png'), picture('/a.png')]);
  replies.push(await picture('/a.png'));
  for (const reply of replies) {
    expect(reply.headers.get('content-type')).toBe('image/png');
    expect(Buffer.from(await reply.arrayBuffer())).toEqual(PNG);
  }
  expect(asked).toEqual(['/a.png']);
});

test('sends nothing that is not a picture, and does not ask again at once', async () => {
  const picture = await open();
  for (const path of ['/page.png', '/none.png', '/page.png', '/none.png']) {
    const reply = await picture(path);
    expect(reply.ok).toBe(false);
    expect(await reply.text()).not.toContain('script');
  }
  expect(asked).toEqual(['/page.png', '/none.png']);
});

test('drops the picture that was not used for longest', async () => {
  const picture = await open(2 * PNG.length);
  for (const path of ['/a', '/b', '/a', '/c', '/a', '/b'])
    await (await picture(path)).arrayBuffer();
  expect(asked).toEqual(['/a', '/b', '/c', '/b']);
  const files = (await readdir(directory)).filter((name) => !name.startsWith('index'));
  expect(files).toHaveLength(2);
});

test('starts again when its index is damaged', async () => {
  await mkdir(directory, { recursive: true });
  await writeFile(join(directory, 'index.sqlite'), 'x'.repeat(5_000));
  const picture = await open();
  expect((await picture('/a.png')).status).toBe(200);
  await (await picture('/a.png')).arrayBuffer();
  expect(asked).toEqual(['/a.png']);
});
