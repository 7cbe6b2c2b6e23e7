/*
 * Checks which outputs `Loudspeaker` sends its sound to, with the browser replaced by stubs. Each
 * test installs them through `useBrowser` before it constructs the loudspeaker, then looks at the
 * device ids that reached `setSinkId`. An id is recorded once per audio context or voice, so the
 * list also shows how many sources were switched.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Loudspeaker } from './loudspeaker';

afterEach(() => vi.unstubAllGlobals());

/** A browser that can send the sound of some things to another output, but not that of others. */
function useBrowser(routed: { contexts: boolean; voices: boolean }) {
  const sentTo: string[] = [];
  // Without routing, the spread adds nothing, so `setSinkId` is absent rather than failing.
  const route = (canRoute: boolean) =>
    canRoute ? { setSinkId: async (id: string) => void sentTo.push(id) } : {};
  const output = { kind: 'audiooutput', label: 'Speakerphone', deviceId: 'speaker' };
  vi.stubGlobal('window', { addEventListener() {} });
  vi.stubGlobal('navigator', { mediaDevices: { enumerateDevices: async () => [output] } });
  vi.stubGlobal('MediaStream', class {});
  vi.stubGlobal('AudioContext', function AudioContext() {
    return { suspend: async () => {}, ...route(routed.contexts) };
  });
  vi.stubGlobal('Audio', function Audio() {
    return { play: async () => {}, ...route(routed.voices) };
  });
  return sentTo;
}

const track = {} as MediaStreamTrack;

test('voices follow the chosen output, those that come later too', async () => {
  const sentTo = useBrowser({ contexts: true, voices: true });
  const loudspeaker = new Loudspeaker();
  loudspeaker.playVoice(track, false);
  expect(await loudspeaker.routeTo('receiver')).toBe(false);
  expect(await loudspeaker.routeTo('speaker')).toBe(true);
  loudspeaker.playVoice(track, false);
  // `routeTo` switches the context and the first voice, and the second voice is switched as it
  // starts. The refused 'receiver' leaves no entry.
  expect(sentTo).toEqual(['speaker', 'speaker', 'speaker']);
});

test.each([
  { contexts: true, voices: false },
  { contexts: false, voices: true },
])('a browser that routes only some of the sound plays it where it was: %j', async (routed) => {
  const sentTo = useBrowser(routed);
  const loudspeaker = new Loudspeaker();
  expect(await loudspeaker.routeTo('speaker')).toBe(false);
  loudspeaker.playVoice(track, false);
  expect(sentTo).toEqual([]);
});
