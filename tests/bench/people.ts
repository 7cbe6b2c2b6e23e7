import { Member } from '../../service/rooms/member';
import { roomAuthority } from '../../service/rooms/rights';
import type { Room } from '../../service/rooms/room';
import { FIRST_SIMULATED_ID } from '../../service/state/names';

/** Adds a member to the room who can write in its chat. */
export function addWriter(room: Room): Member {
  const writer = new Member({
    nameId: FIRST_SIMULATED_ID,
    nickname: 'ليلى',
    avatarIcon: '3',
    authority: roomAuthority(0),
    receive: () => {},
  });
  room.join(writer);
  return writer;
}

/** Fills the room's entry log, without adding members to the room. */
export function logVisits(room: Room, count: number): void {
  for (let nameId = 1; nameId <= count; nameId++) {
    const visitor = new Member({
      nameId,
      nickname: `Visitor ${nameId}`,
      avatarIcon: String(nameId % 54),
      authority: roomAuthority(nameId % 4),
      origin: { address: `127.0.${nameId >> 8}.${nameId & 255}`, device: `device ${nameId}` },
      receive: () => {},
    });
    room.entryLog.enter(visitor);
  }
}
