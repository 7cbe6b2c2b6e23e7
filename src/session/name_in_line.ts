import { model } from '../model/model';
import { isRegistered } from '../model/people';
import { plainNick, plainStaffNick } from '../text/plain_text';

/**
 * What the lines of the room call somebody. Guests have written their name themselves, and could else look like one
 * of the staff; where only the name is told, whoever is or was here under it counts.
 */
export function nameInLine(nickname: string, nameId = 0): string {
  const id = nameId || (model.room.members.findMet(nickname)?.nameId ?? 0);
  return id > 0 && !isRegistered(id) ? plainNick(nickname) : plainStaffNick(nickname);
}
