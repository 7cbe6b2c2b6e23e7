const MAX_LENGTH = 128_000;
/**
 * The maximum number of media sections. Two members need only one for audio and one for video, and
 * browsers would take seconds to process a thousand.
 */
const MAX_MEDIA = 16;

/**
 * Normalizes a session description from another client for the browser, with CRLF line endings. Some
 * clients send theirs escaped, with other line endings, or with empty lines around it. Throws if the
 * text isn't a session description.
 */
export function normalizeSessionDescription(raw: string): string {
  // Anybody can send a description, and just parsing a huge one would take a long time.
  if (raw.length > 2 * MAX_LENGTH) throw new Error('SDP_TOO_LARGE');
  const text = unescaped(raw.replace('\uFEFF', '').replaceAll('\0', ''));
  const lines = text.split(/\r\n|\r|\n/).map((line) => line.trimEnd());
  while (lines[0] === '') lines.shift();
  while (lines.at(-1) === '') lines.pop();
  if (lines.length === 0) throw new Error('EMPTY_SDP');
  if (lines[0] !== 'v=0') throw new Error('SDP_BAD_START');
  const media = lines.filter((line) => line.startsWith('m=')).length;
  if (media === 0) throw new Error('SDP_NO_MEDIA');
  if (media > MAX_MEDIA) throw new Error('SDP_TOO_MUCH_MEDIA');
  const badLine = lines.findIndex((line) => line !== '' && !/^[a-z]=/i.test(line));
  if (badLine >= 0) throw new Error(`SDP_BAD_LINE_${badLine + 1}`);
  const description = `${lines.join('\r\n')}\r\n`;
  if (description.length > MAX_LENGTH) throw new Error('SDP_TOO_LARGE');
  return description;
}

function unescaped(text: string): string {
  if (text.includes('\n') || !text.includes('\\n')) return text;
  const quoted = /^"(.*)"$/s.exec(text)?.[1];
  const inner = quoted?.replaceAll('\\"', '"').replaceAll('\\\\', '\\') ?? text;
  return inner.replaceAll('\\r', '').replaceAll('\\n', '\n');
}

/**
 * Applies the other side's description. Some clients repeat the stream ids in the `ssrc` lines, in a way
 * that browsers reject. The description is then applied without those lines.
 */
export async function setRemoteDescription(
  connection: RTCPeerConnection,
  type: 'offer' | 'answer',
  sdp: string,
): Promise<void> {
  try {
    await connection.setRemoteDescription({ type, sdp });
  } catch (error) {
    const reduced = withoutSourceStreams(sdp);
    if (reduced === sdp) throw error;
    await connection.setRemoteDescription({ type, sdp: reduced }).catch(() => {
      throw error;
    });
  }
}

/** Removes the stream ids from the `ssrc` lines, unless no other line contains them. */
function withoutSourceStreams(sdp: string): string {
  return /^a=msid:/m.test(sdp) ? sdp.replace(/^a=ssrc:\d+\s+msid:.*\r\n/gim, '') : sdp;
}

/**
 * Returns the id of the connection that created the description. Browsers keep this id for the lifetime
 * of a connection.
 */
export function readSessionId(description: string): string {
  return /^o=\S+ (\S+)/m.exec(description)?.[1] ?? '';
}
