import { newLineKey, type PublicLine } from '../model/lines';
import { model } from '../model/model';
import { platform } from '../platform/platform';
import { updateChat } from './repaint';

const BLANK = {
  Pup_Font: '',
  Pup_Icon: '',
  Pup_Color: '',
  Pup_Msg: '',
  Pup_Hma: '',
  Pup_CLTP: '',
  Pup_Img: '',
  Pup_Tag: '',
};

type NewLine = Pick<PublicLine, 'Pup_Name' | 'Pup_Type'> & Partial<PublicLine>;

/** Writes a line at the end of the room's public chat. */
export function appendPublicLine(line: NewLine): void {
  const Pup_Time = timeOfDay(new Date(platform.clock.now()));
  model.room.publicLines.append({ ...BLANK, ...line, Pup_Time, key: newLineKey() });
  updateChat();
}

/** "03:07:09 PM" */
function timeOfDay(date: Date): string {
  const hours = date.getHours();
  const numbers = [hours % 12 || 12, date.getMinutes(), date.getSeconds()];
  const digits = numbers.map((number) => String(number).padStart(2, '0')).join(':');
  return `${digits} ${hours < 12 ? 'AM' : 'PM'}`;
}
