import { when } from 'mobx';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { timeLeft } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { breakUpTypedCodes } from '../../text/smiles';
import { navigation } from '../../ui/navigation';
import { isIgnored } from '../members/ignoring';
import { newcomers } from '../members/presence_lists';
import { ownMember } from '../own_member';
import { perOwner } from '../per_owner';
import { ownMessageStyle } from './own_style';
import { sendChat } from './public_messages';

/**
 * The minimum time between two welcomes. In a busy room, one message welcomes everybody who has entered
 * since the last one.
 */
const PAUSE_MS = 60_000;
/** Somebody who enters under a hundred names must not be able to fill the chat with the user's welcomes. */
const MAX_NAMES = 10;
/** A longer name could be a whole sentence, which would look as if the user had written it. */
const MAX_NAME_LENGTH = 20;

interface WelcomeState {
  /** When the next welcome may be sent. */
  nextAt: number;
  waitingNames: readonly Nickname[];
}

const welcomeState = perOwner<RoomState, WelcomeState>(() => ({ nextAt: 0, waitingNames: [] }));

function canWelcome(): boolean {
  const own = ownMember();
  const mayWrite = own !== undefined && !own.textMuted && !own.writingBlocked;
  return personalSettings.autoWelcome && personalSettings.welcomeText.trim() !== '' && mayWrite;
}

async function sendWelcome(room: RoomState): Promise<void> {
  // Waits until the settings are closed, since the user may still be editing the welcome text there.
  await when(() => navigation.currentRoute !== '/GeneralSetSrc');
  const { waitingNames } = welcomeState(room);
  welcomeState(room).waitingNames = [];
  const names = waitingNames.filter((name) => room.members.findByNickname(name));
  if (model.room !== room || names.length === 0 || !canWelcome()) return;
  welcomeState(room).nextAt = platform.clock.now() + PAUSE_MS;
  const shownNames = names.filter(({ length }) => length <= MAX_NAME_LENGTH).slice(0, MAX_NAMES);
  const othersCount = names.length - shownNames.length;
  const nameList =
    shownNames.join(' • ') + (othersCount > 0 && shownNames.length > 0 ? ` +${othersCount}` : '');
  const text = breakUpTypedCodes(`${personalSettings.welcomeText.trim()} ${nameList}`.trim());
  void sendChat({ text, roomNo: room.number, extra: { style: ownMessageStyle() } });
}

/** Sends the user's welcome text to members who have just entered, if the user has enabled this. */
export function followNewcomers(): void {
  newcomers.listen((nickname) => {
    const { room } = model;
    if (!canWelcome() || isIgnored(nickname)) return;
    const { waitingNames, nextAt } = welcomeState(room);
    welcomeState(room).waitingNames = [...waitingNames, nickname];
    if (waitingNames.length > 0) return;
    platform.clock.after(timeLeft(platform.clock, nextAt, PAUSE_MS), () => void sendWelcome(room));
  });
}
