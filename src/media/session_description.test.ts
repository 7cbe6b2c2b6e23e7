import { expect, test } from 'vitest';
import { connectionOf, sessionDescription, setRemoteDescription } from './session_description';

const PLAIN = 'v=0\r\no=- 42 2 IN IP4 127.0.0.1\r\nm=audio 9 X\r\na=x:"1"\r\n';

test.each([
  ['as browsers write it', PLAIN],
  ['trimmed', PLAIN.trim()],
  ['with other line ends and empty lines around', `\n\uFEFF\n${PLAIN.replaceAll('\r', '')}\n\n`],
  ['escaped', PLAIN.replaceAll('\r', '\\r').replaceAll('\n', '\\n')],
  ['as a text of JSON', JSON.stringify(PLAIN)],
])('a description %s is taken', (_, raw) => {
  expect(sessionDescription(raw)).toBe(PLAIN);
});

test.each([
  ['', 'EMPTY_SDP'],
  ['hello', 'SDP_BAD_START'],
  [' v=0\nm=x', 'SDP_BAD_START'],
  ['v=0\na=x', 'SDP_NO_MEDIA'],
  [`v=0${'\nm=x'.repeat(17)}`, 'SDP_TOO_MUCH_MEDIA'],
  ['v=0\nm=x\nhello', 'SDP_BAD_LINE_3'],
  [`v=0\nm=x\na=${'x'.repeat(128_000)}`, 'SDP_TOO_LARGE'],
  ['x'.repeat(1_000_000), 'SDP_TOO_LARGE'],
])('%.20j is none', (raw, reason) => {
  expect(() => sessionDescription(raw)).toThrow(reason);
});

test('a description tells which connection it belongs to', () => {
  expect(connectionOf(PLAIN)).toBe('42');
  expect(connectionOf('v=0\r\n')).toBe('');
});

test('a description that the browser refuses is tried once more without what repeats itself', async () => {
  const tried: string[] = [];
  const connection = {
    async setRemoteDescription({ sdp }: { sdp: string }) {
      tried.push(sdp);
      if (/^a=ssrc:\d+ +msid/m.test(sdp) || sdp.includes('broken')) throw new Error(sdp);
    },
  } as unknown as RTCPeerConnection;
  const apply = (sdp: string) => setRemoteDescription(connection, 'offer', sdp);
  const rest = `${PLAIN}a=msid:s t\r\na=ssrc:7 cname:x\r\n`;
  const repeated = 'a=ssrc:7  msid:s t\r\n';
  await apply(rest + repeated);
  expect(tried).toEqual([rest + repeated, rest]);
  await expect(apply(PLAIN + repeated)).rejects.toThrow(PLAIN + repeated);
  expect(tried).toHaveLength(3);
  const broken = `${rest}${repeated}a=broken\r\n`;
  await expect(apply(broken)).rejects.toThrow(broken);
});
