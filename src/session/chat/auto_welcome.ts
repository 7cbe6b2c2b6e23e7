import { when } from 'mobx';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { timeLeft } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { withTypedNumbers } from '../../text/smiles';
import { navigation } from '../../ui/navigation';
import { isIgnored } from '../members/ignoring';
import { newcomers } from '../members/presence_lists';
import { ownMember } from '../own_member';
import { perOwner } from '../per_owner';
import { ownStyle } from './own_style';
import { sendChat } from './public_messages';

/** In a busy room one welcome stands for all who have come since the last one. */
const PAUSE_MS = 60_000;
/** Somebody who comes under a hundred names fills no chat by the user's hand. */
const MOST_NAMED = 10;
/** A name of more letters could be a sentence, which the user would seem to say. */
const LONGEST_NAMED = 20;

interface Greeting {
  /** From then on the next one may be written. */
  nextAt: number;
  awaiting: readonly Nickname[];
}

const greeting = perOwner<RoomState, Greeting>(() => ({ nextAt: 0, awaiting: [] }));

function isWanted(): boolean {
  const own = ownMember();
  const mayWrite = own !== undefined && !own.textMuted && !own.writingBlocked;
  return personalSettings.autoWelcome && personalSettings.welcomeText.trim() !== '' && mayWrite;
}

async function greet(room: RoomState): Promise<void> {
  // What is still being written there is not for the room yet.
  await when(() => navigation.currentRoute !== '/GeneralSetSrc');
  const { awaiting } = greeting(room);
  greeting(room).awaiting = [];
  const names = awaiting.filter((name) => room.members.findByNickname(name));
  if (model.room !== room || names.length === 0 || !isWanted()) return;
  greeting(room).nextAt = platform.clock.now() + PAUSE_MS;
  const named = names.filter(({ length }) => length <= LONGEST_NAMED).slice(0, MOST_NAMED);
  const others = names.length - named.length;
  const people = named.join(' • ') + (others > 0 && named.length > 0 ? ` +${others}` : '');
  const text = withTypedNumbers(`${personalSettings.welcomeText.trim()} ${people}`.trim());
  void sendChat({ text, roomNo: room.number, extra: { style: ownStyle() } });
}

/** Writes the user's own welcome to the room for those who come in, where they want that. */
export function followNewcomers(): void {
  newcomers.listen((nickname) => {
    const { room } = model;
    if (!isWanted() || isIgnored(nickname)) return;
    const { awaiting, nextAt } = greeting(room);
    greeting(room).awaiting = [...awaiting, nickname];
    if (awaiting.length > 0) return;
    platform.clock.after(timeLeft(platform.clock, nextAt, PAUSE_MS), () => void greet(room));
  });
}
