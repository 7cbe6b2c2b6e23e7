import type { MemberRow } from '../model/members';
import { model } from '../model/model';
import { type Data, integerOf, textOf, truthOf } from '../text/lenient';
import { authorityOf, columnsOf, type ToldColumns } from './member_facts';
import { followSelfMute } from './mic_mutes';
import { micIsReported, showMicPlaceOf } from './mic_state';
import { adoptOwnMember, isLocalMember } from './self';
import { clearRoomTyping, markRoomTyping } from './typing';

const TYPING_PULSE_MS = 3200;

/** The row of somebody of whom nothing is known yet. */
function newRow(nameId: string): MemberRow {
  return {
    USnickname: '',
    USnameId: nameId,
    UsIdColor: nameId,
    USip: '',
    USDVH: '',
    USDVC: '',
    USlogin_dt: '',
    USlogin_tm: '',
    USicon: '0',
    USimage_url: '',
    UStx_state: '',
    USic_state: '0',
    USclr_type: '0',
    UStype: '0',
    USsla7yat: '',
    USmic: '0',
    UScam: '0',
    USno_text: '0',
    USmute_tx: '0',
    USmute_pr: '0',
    USmute_au: '0',
    USmute_ca: '0',
    USmute_date: '0',
    USid_contry: '',
    USar_contry: '',
    USen_contry: '',
    USdevice_tp: '',
    UsBack: '',
    UsColorTp: '0',
    UsBlocks: '0',
    UsOnwer: '0',
    micSelfMuted: '0',
    outputMuted: '0',
    storyCount: '0',
    entryFx: '',
    recentlyJoined: '0',
  };
}

/** Brings a member's row up to date with a map of the server; somebody new comes last. */
export function addOrUpdateUserFromV2(member: Data): void {
  const nameId = integerOf(member.nameId);
  const nickname = textOf(member.nickname ?? member.name);
  if (nameId <= 0 || nickname === '') return;
  const isOwn = isLocalMember(nameId, nickname);
  // Lists often leave the authority out; the user's own is known from the room's state.
  const told = columnsOf(
    member,
    authorityOf(member) ?? (isOwn ? model.room.selfAuthority : undefined),
  );
  told.USnickname = nickname;
  told.UsColorTp ??= '0';
  if (isOwn) followOwnMember(nameId, member, told);
  if ('typing' in member) followTyping(nameId, member.typing);

  const { members } = model.room;
  let row = members.find(nameId);
  if (!row) {
    row = newRow(String(nameId));
    members.add(row);
    showMicPlaceOf(row);
  }
  update(row, told);
}

/** Applies what a member's profile tells, if they are in the room; what it leaves out stays. */
export function updateProfile(nameId: number, profile: Data): void {
  const row = model.room.members.find(nameId);
  if (!row) return;
  const told = columnsOf(profile);
  told.USnickname = textOf(profile.nickname) || row.USnickname;
  if (isLocalMember(nameId, told.USnickname)) followOwnMember(nameId, profile, told);
  update(row, told);
}

function update(row: MemberRow, told: ToldColumns): void {
  if (micIsReported()) told.USmic = row.USmic;
  Object.assign(row, told);
}

function followOwnMember(nameId: number, member: Data, told: ToldColumns): void {
  adoptOwnMember(nameId, member, told);
  told.USsla7yat = model.room.MySla7yat;
  // A list can mute the user's microphone, never open it.
  if (told.micSelfMuted === '1') followSelfMute(true);
  told.micSelfMuted = model.room.localMicSelfMuted ? '1' : '0';
}

function followTyping(nameId: number, typing: unknown): void {
  if (truthOf(typing)) markRoomTyping(nameId, TYPING_PULSE_MS);
  else clearRoomTyping(nameId);
}

/** Takes off the marks that only the ended connection kept up to date. */
export function forgetMarks(): void {
  for (const row of model.room.members.rows) {
    row.outputMuted = '0';
    row.recentlyJoined = '0';
  }
}
