import { type Member, newMember } from '../../model/members';
import { model } from '../../model/model';
import type { Named } from '../../model/nicknames';
import { decodeNamed } from '../../text/decode_nickname';
import { booleanOf, integerOf, type JsonObject, textOf } from '../../text/lenient_json';
import { type MemberUpdate, readAuthority, readMember } from '../member_reader';
import { applyServerMicMute } from '../mic/mic_mutes';
import { hasMicReport, updateMicPlace } from '../mic/mic_state';
import { isOwnMember, syncOwnMember } from '../own_member';
import { isSamePeer, peerOf } from './peers';
import { clearRoomTyping, markRoomTyping } from './typing';

const TYPING_MS = 3200;

/** Updates a member with data from the server. New members are added at the end. */
export function updateMember(data: JsonObject, names: Named): void {
  const nameId = integerOf(data.nameId);
  const { nickname } = names;
  if (nameId <= 0 || nickname === '') return;
  const isOwn = isOwnMember(nameId, nickname);
  // Lists often leave out the authority. For the user, it is known from the room's state.
  const authority = readAuthority(data) ?? (isOwn ? model.room.ownAuthority : undefined);
  const changes = Object.assign(readMember(data, authority), names);
  // Servers leave out the name color of members who have none.
  changes.nameColorType ??= '0';
  // For members without an entrance effect, some send an empty id and no URL.
  if (changes.entranceEffect === '') changes.entranceUrl ??= '';
  if (isOwn) applyOwnMember(nameId, data, changes, authority);
  if ('typing' in data) applyTyping(nameId, data.typing);

  const { members } = model.room;
  let member = members.find(nameId);
  // After a reconnect, a guest's id may belong to another guest.
  if (!member || !isSamePeer(peerOf(member), peerOf({ nameId, nickname }))) {
    member = { ...newMember(nameId), ...names };
    members.add(member);
    // Before the first mic report, the mic lists are empty, and only the user's own turn is known.
    if (isOwn || hasMicReport()) updateMicPlace(member);
  }
  applyChanges(member, changes);
}

/** Updates a member from profile data, if they are in the room. Missing fields keep their values. */
export function updateProfile(nameId: number, profile: JsonObject): void {
  const member = model.room.members.find(nameId);
  if (!member) return;
  const names = textOf(profile.nickname) ? decodeNamed(profile.nickname, nameId) : member;
  const { nickname, writtenName } = names;
  const changes = { ...readMember(profile), nickname, writtenName };
  if (isOwnMember(nameId, nickname)) {
    applyOwnMember(nameId, profile, changes, readAuthority(profile));
  }
  applyChanges(member, changes);
}

function applyChanges(member: Member, changes: MemberUpdate): void {
  if (hasMicReport()) changes.micPlace = member.micPlace;
  model.room.members.change(member, changes);
}

function applyOwnMember(
  nameId: number,
  data: JsonObject,
  changes: MemberUpdate,
  authority?: JsonObject,
): void {
  syncOwnMember(nameId, data, changes, authority);
  changes.rights = model.room.ownRights;
  // A member list can mute the user's microphone, but never unmute it.
  if (changes.micSelfMuted) applyServerMicMute(true);
  changes.micSelfMuted = model.room.isOwnMicMuted;
  // A member list can't change the state of the user's camera or the room's sound.
  changes.isCameraOn = model.room.isOwnCameraOn;
  changes.outputMuted = model.room.soundMuted;
}

function applyTyping(nameId: number, typing: unknown): void {
  if (booleanOf(typing)) markRoomTyping(nameId, TYPING_MS);
  else clearRoomTyping(nameId);
}

/**
 * Resets marks that are kept up to date only by events, since events were missed while the connection
 * was lost.
 */
export function resetTemporaryMarks(): void {
  const { members } = model.room;
  for (const member of members.all) {
    members.change(member, { outputMuted: false, recentlyJoined: false });
  }
}
