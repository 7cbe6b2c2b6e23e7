import { observable, runInAction } from 'mobx';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { integerOrNull, type JsonObject, objectOf, pickText } from '../../text/lenient_json';
import { playSound } from '../../ui/sounds';
import { isIgnored } from './ignoring';

const USUAL_MS = 4200;
const SHORTEST_MS = 1200;
const LONGEST_MS = 10_000;
const AFTERGLOW_MS = 380;

interface Entrance {
  readonly room: RoomState;
  readonly nickname: Nickname;
  readonly title: string;
  /** Where the effect's picture is; animated ones move. */
  readonly address: string;
  readonly durationMs: number;
}

const current = observable.box<Entrance | null>(null, { deep: false });

/** Lets everybody see how a member comes in who owns an effect for it. The newest one counts. */
export function showEntrance(nickname: Nickname, member: JsonObject): void {
  // Some servers tell the effect with the rest of the profile; the member itself counts more.
  const profile = objectOf(member.profile);
  const pick = (...names: readonly string[]) =>
    pickText(member, ...names) || pickText(profile, ...names);
  const address = pick(...namesOf('url'), 'effectUrl', 'effect_url');
  if (!address || isIgnored(nickname)) return;
  const told = pick(...namesOf('durationMs'), 'durationMs', 'duration_ms');
  const durationMs = Math.min(Math.max(integerOrNull(told) ?? USUAL_MS, SHORTEST_MS), LONGEST_MS);
  const title = pick(...namesOf('title'), 'title');
  const entrance = { room: model.room, nickname, title, address, durationMs };
  show(entrance);
  if (!personalSettings.muteVoiceNoti && !personalSettings.muteVipEnterSound) {
    void playSound('join');
  }
  platform.clock.after(durationMs + AFTERGLOW_MS, () => {
    if (current.get() === entrance) show(null);
  });
}

/** What servers of several ages call a fact about the effect. */
function namesOf(fact: 'url' | 'title' | 'durationMs'): string[] {
  const snake = fact.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
  const camel = `${fact[0]?.toUpperCase()}${fact.slice(1)}`;
  return [`entryFx${camel}`, `entry_fx_${snake}`, `entryEffect${camel}`, `entry_effect_${snake}`];
}

function show(entrance: Entrance | null): void {
  runInAction(() => current.set(entrance));
}

/** The entrance that everybody in this room sees now. */
export function shownEntrance(): Entrance | null {
  const entrance = current.get();
  return entrance?.room === model.room ? entrance : null;
}
