import { observable, runInAction } from 'mobx';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { integerOrNull, type JsonObject, objectOf, pickText } from '../../text/lenient_json';
import { playSound } from '../../ui/sounds';
import { readMember } from '../member_reader';
import { isIgnored } from './ignoring';

const DEFAULT_MS = 4200;
const MIN_MS = 1200;
const MAX_MS = 10_000;
const FADE_OUT_MS = 380;

interface Entrance {
  readonly room: RoomState;
  readonly nickname: Nickname;
  readonly title: string;
  /** The URL of the effect's picture, which may be animated. */
  readonly address: string;
  readonly durationMs: number;
}

const currentEntrance = observable.box<Entrance | null>(null, { deep: false });

/** Shows the member's entrance effect, if they have one. It replaces an effect that is still showing. */
export function showEntrance(nickname: Nickname, member: JsonObject): void {
  const { entranceUrl: address } = readMember(member);
  if (!address || isIgnored(nickname)) return;
  // Some servers send the effect with the profile. The member's own fields take precedence.
  const profile = objectOf(member.profile);
  const pick = (...names: readonly string[]) =>
    pickText(member, ...names) || pickText(profile, ...names);
  const givenDuration = pick(...keysOf('durationMs'), 'durationMs', 'duration_ms');
  const durationMs = Math.min(Math.max(integerOrNull(givenDuration) ?? DEFAULT_MS, MIN_MS), MAX_MS);
  const title = pick(...keysOf('title'), 'title');
  const entrance = { room: model.room, nickname, title, address, durationMs };
  setCurrentEntrance(entrance);
  if (!personalSettings.muteVoiceNoti && !personalSettings.muteVipEnterSound) {
    void playSound('join');
  }
  platform.clock.after(durationMs + FADE_OUT_MS, () => {
    if (currentEntrance.get() === entrance) setCurrentEntrance(null);
  });
}

/** The keys that older and newer servers use for a field of the effect. */
function keysOf(field: 'title' | 'durationMs'): string[] {
  const snake = field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
  const camel = `${field[0]?.toUpperCase()}${field.slice(1)}`;
  return [`entryFx${camel}`, `entry_fx_${snake}`, `entryEffect${camel}`, `entry_effect_${snake}`];
}

function setCurrentEntrance(entrance: Entrance | null): void {
  runInAction(() => currentEntrance.set(entrance));
}

/** The entrance effect that is showing in this room now. */
export function shownEntrance(): Entrance | null {
  const entrance = currentEntrance.get();
  return entrance?.room === model.room ? entrance : null;
}
