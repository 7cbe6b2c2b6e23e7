/*
 * Checks that differently written session descriptions normalize to one form, that invalid ones
 * fail with a specific code, and that a description the browser rejects is retried at most once,
 * with reduced text.
 */
import { expect, test } from 'vitest';
import {
  normalizeSessionDescription,
  readSessionId,
  setRemoteDescription,
} from './session_description';

/**
 * The quotes in the last line make the JSON case cover escaped quotes, too.
 */
const PLAIN = 'v=0\r\no=- 42 2 IN IP4 127.0.0.1\r\nm=audio 9 X\r\na=x:"1"\r\n';

test.each([
  ['as browsers write it', PLAIN],
  ['without the last line break', PLAIN.trim()],
  ['with other line endings, between empty lines', `\n\uFEFF\n${PLAIN.replaceAll('\r', '')}\n\n`],
  ['with escaped line breaks', PLAIN.replaceAll('\r', '\\r').replaceAll('\n', '\\n')],
  ['as a JSON string', JSON.stringify(PLAIN)],
])('normalizes a session description %s', (_, raw) => {
  expect(normalizeSessionDescription(raw)).toBe(PLAIN);
});

// Seventeen media sections are one more than allowed. The first oversized text passes the early
// check of the raw length and fails only after normalization; the second fails at once.
test.each([
  ['EMPTY_SDP', ''],
  ['SDP_BAD_START', 'hello'],
  ['SDP_BAD_START', ' v=0\nm=x'],
  ['SDP_NO_MEDIA', 'v=0\na=x'],
  ['SDP_TOO_MUCH_MEDIA', `v=0${'\nm=x'.repeat(17)}`],
  ['SDP_BAD_LINE_3', 'v=0\nm=x\nhello'],
  ['SDP_TOO_LARGE', `v=0\nm=x\na=${'x'.repeat(128_000)}`],
  ['SDP_TOO_LARGE', 'x'.repeat(1_000_000)],
])('rejects an invalid session description with the error %s', (reason, raw) => {
  expect(() => normalizeSessionDescription(raw)).toThrow(reason);
});

test('reads the session id from a session description', () => {
  expect(readSessionId(PLAIN)).toBe('42');
  expect(readSessionId('v=0\r\n')).toBe('');
});

test('if the browser rejects a session description, tries again without duplicate stream ids', async () => {
  const tried: string[] = [];
  const connection = {
    async setRemoteDescription({ sdp }: { sdp: string }) {
      tried.push(sdp);
      // Uses the description as the error message, so the assertions can tell which attempt's
      // error came out.
      if (/^a=ssrc:\d+ +msid/m.test(sdp) || sdp.includes('broken')) throw new Error(sdp);
    },
  } as unknown as RTCPeerConnection;
  const apply = (sdp: string) => setRemoteDescription(connection, 'offer', sdp);
  const rest = `${PLAIN}a=msid:s t\r\na=ssrc:7 cname:x\r\n`;
  const repeated = 'a=ssrc:7  msid:s t\r\n';
  await apply(rest + repeated);
  expect(tried).toEqual([rest + repeated, rest]);
  // Without an `a=msid:` line, the `ssrc` line is the only one with the stream ids. It is kept,
  // and there is no second attempt.
  await expect(apply(PLAIN + repeated)).rejects.toThrow(PLAIN + repeated);
  expect(tried).toHaveLength(3);
  const broken = `${rest}${repeated}a=broken\r\n`;
  // Both attempts fail here, and the caller gets the first error, whose text still contains the
  // repeated line.
  await expect(apply(broken)).rejects.toThrow(broken);
});
