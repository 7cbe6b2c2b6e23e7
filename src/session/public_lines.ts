import { newLineKey, type PublicLine } from '../model/lines';
import { model } from '../model/model';
import { platform } from '../platform/platform';
import { updateChat } from './repaint';

type NewLine = Pick<PublicLine, 'Pup_Name' | 'Pup_Type'> & Partial<PublicLine>;

/** Writes a line at the end of the room's public chat; a column that is not given stays empty. */
export function appendPublicLine(line: NewLine): void {
  // Column by column: in a busy room, spreading the line would cost more than all the rest.
  model.room.publicLines.append({
    key: newLineKey(),
    Pup_Name: line.Pup_Name,
    Pup_Font: line.Pup_Font ?? '',
    Pup_Icon: line.Pup_Icon ?? '',
    Pup_Color: line.Pup_Color ?? '',
    Pup_Msg: line.Pup_Msg ?? '',
    Pup_Time: timeOfDay(new Date(platform.clock.now())),
    Pup_Hma: line.Pup_Hma ?? '',
    Pup_Type: line.Pup_Type,
    Pup_CLTP: line.Pup_CLTP ?? '',
    Pup_Img: line.Pup_Img ?? '',
    Pup_Tag: line.Pup_Tag ?? '',
  });
  updateChat();
}

/** "03:07:09 PM" */
function timeOfDay(date: Date): string {
  const hours = date.getHours();
  const numbers = [hours % 12 || 12, date.getMinutes(), date.getSeconds()];
  const digits = numbers.map((number) => String(number).padStart(2, '0')).join(':');
  return `${digits} ${hours < 12 ? 'AM' : 'PM'}`;
}
