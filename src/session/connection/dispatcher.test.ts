import { expect, test } from 'vitest';
import { INSIDE, type JoinState } from '../../model/join_state';
import { model } from '../../model/model';
import { TestRoom } from '../testing';

test.each<JoinState>([{ kind: 'leaving' }, { kind: 'out', reason: { why: 'kicked' } }])(
  'server messages that arrive late do not change the state of a user who is already "$kind"',
  async (joinState) => {
    const room = new TestRoom();
    model.room.joinState = INSIDE;
    await room.connect();
    model.room.joinState = joinState;
    const own = { nameId: 5, nickname: 'Nour' };
    await room.receive('ROOM_STATE', { roomNo: '7', members: [own] });
    await room.receive('MIC_STATE', { holders: [own] });
    expect(model.room).toMatchObject({ joinState, isOnMic: false });
  },
);
