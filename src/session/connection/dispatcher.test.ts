import { expect, test } from 'vitest';
import { model } from '../../model/model';
import { INSIDE, type Standing } from '../../model/standing';
import { TestRoom } from '../testing';

test.each<Standing>([{ kind: 'leaving' }, { kind: 'out', reason: { why: 'kicked' } }])(
  'what was on its way changes nothing for whoever is $kind',
  async (standing) => {
    const room = new TestRoom();
    model.room.standing = INSIDE;
    await room.connect();
    model.room.standing = standing;
    const own = { nameId: 5, nickname: 'Nour' };
    await room.receive('ROOM_STATE', { roomNo: '7', members: [own] });
    await room.receive('MIC_STATE', { holders: [own] });
    expect(model.room).toMatchObject({ standing, isOnMic: false });
  },
);
