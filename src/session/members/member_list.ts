import { type Member, newMember } from '../../model/members';
import { model } from '../../model/model';
import { integerOf, type JsonObject, textOf, truthOf } from '../../text/lenient_json';
import { readNamed } from '../../text/read_nickname';
import { authorityOf, type MemberUpdate, readMember } from '../member_reader';
import { applyServerMicMute } from '../mic/mic_mutes';
import { micIsReported, showMicPlaceOf } from '../mic/mic_state';
import { adoptOwnMember, isOwnMember } from '../own_member';
import { isSamePeer, peerOf } from './peers';
import { clearRoomTyping, markRoomTyping } from './typing';

const TYPING_PULSE_MS = 3200;

/** Brings a member up to date with a map of the server; somebody new comes last. */
export function updateMember(data: JsonObject): void {
  const nameId = integerOf(data.nameId);
  const named = readNamed(data.nickname ?? data.name, nameId);
  const { nickname } = named;
  if (nameId <= 0 || nickname === '') return;
  const isOwn = isOwnMember(nameId, nickname);
  // Lists often leave the authority out; the user's own is known from the room's state.
  const authority = authorityOf(data) ?? (isOwn ? model.room.ownAuthority : undefined);
  const told = { ...readMember(data, authority), ...named };
  // Servers tell it only of those who have one.
  told.nameColorType ??= '0';
  if (isOwn) applyOwnMember(nameId, data, told, authority);
  if ('typing' in data) applyTyping(nameId, data.typing);

  const { members } = model.room;
  let member = members.find(nameId);
  // With a new connection a guest's id may have gone to another guest.
  if (!member || !isSamePeer(peerOf(member), peerOf({ nameId, nickname }))) {
    member = { ...newMember(nameId), ...named };
    members.add(member);
    showMicPlaceOf(member);
  }
  update(member, told);
}

/** Applies what a member's profile tells, if they are in the room; what it leaves out stays. */
export function updateProfile(nameId: number, profile: JsonObject): void {
  const member = model.room.members.find(nameId);
  if (!member) return;
  const named = textOf(profile.nickname) ? readNamed(profile.nickname, nameId) : member;
  const { nickname, writtenName } = named;
  const told = { ...readMember(profile), nickname, writtenName };
  if (isOwnMember(nameId, nickname)) {
    applyOwnMember(nameId, profile, told, authorityOf(profile));
  }
  update(member, told);
}

function update(member: Member, told: MemberUpdate): void {
  if (micIsReported()) told.micPlace = member.micPlace;
  model.room.members.change(member, told);
}

function applyOwnMember(
  nameId: number,
  data: JsonObject,
  told: MemberUpdate,
  authority?: JsonObject,
): void {
  adoptOwnMember(nameId, data, told, authority);
  told.rights = model.room.ownRights;
  // A list can mute the user's microphone, never open it.
  if (told.micSelfMuted) applyServerMicMute(true);
  told.micSelfMuted = model.room.isOwnMicMuted;
  // Nor does it switch their camera, or the room's sound.
  told.isCameraOn = model.room.isOwnCameraOn;
  told.outputMuted = model.room.soundMuted;
}

function applyTyping(nameId: number, typing: unknown): void {
  if (truthOf(typing)) markRoomTyping(nameId, TYPING_PULSE_MS);
  else clearRoomTyping(nameId);
}

/** Takes off the marks that only the ended connection kept up to date. */
export function forgetMarks(): void {
  const { members } = model.room;
  for (const member of members.all) {
    members.change(member, { outputMuted: false, recentlyJoined: false });
  }
}
