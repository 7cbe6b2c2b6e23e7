import { expect, test, vi } from 'vitest';
import { readMember } from '../../src/session/member_reader';
import { Member } from './member';
import { roomAuthority } from './rights';

test('a phone that missed how somebody left and came back keeps no mark of the earlier stay', () => {
  const come = (look: Member['look'], entrance?: Member['entrance']) =>
    new Member({
      nameId: 105,
      nickname: 'Youssef',
      authority: roomAuthority(1),
      look,
      entrance,
      receive: () => {},
    });
  const told = (member: Member) => readMember(JSON.parse(JSON.stringify(member)));

  const before = come(
    { avatar: 'a.png', background: '3', storyCount: 2 },
    { id: 'crown', url: 'crown.svg', title: 'Crown' },
  );
  vi.spyOn(before, 'restrictions', 'get').mockReturnValue({ mutedUntil: 1, cameraOffUntil: 1 });
  before.statusText = 'Away';
  before.statusCode = 3;
  before.isCameraOn = before.outputMuted = before.micSelfMuted = true;

  const now = come({ avatar: '', background: '', storyCount: 0 });
  expect({ ...told(before), ...told(now) }).toEqual(told(now));
});
