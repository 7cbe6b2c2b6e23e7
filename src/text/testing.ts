import { newLineKey, type PublicLine } from '../model/lines';

/** A public message for tests, with the columns that matter to them. */
export function publicLine(columns: Partial<PublicLine>): PublicLine {
  return {
    key: newLineKey(),
    Pup_Name: 'Sara',
    Pup_Font: '#000000',
    Pup_Icon: '0',
    Pup_Color: '0',
    Pup_Msg: '',
    Pup_Time: '10:30:00 AM',
    Pup_Hma: '0',
    Pup_Type: 'chat',
    Pup_CLTP: '0',
    Pup_Img: '',
    Pup_Tag: '',
    ...columns,
  };
}
