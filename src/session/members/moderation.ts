import { tr } from '../../i18n/translations';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import { type Data, integerOf, isMap, textOf } from '../../text/lenient';
import { plainNick } from '../../text/plain_text';
import { stopOwnMic } from '../mic/mic_requests';
import { ownMicNameId } from '../own_member';
import { schedulePresenceRefresh } from '../presence';
import { repaintMembers } from '../repaint';
import { ask, type Outcome } from '../requests';
import type { MessageHandlers } from '../room_session';
import { appendSystemLine } from '../system_lines';
import { askAbout } from './ask_about';
import type { ModerationAction } from './rights';

/** What the room reads of an action, with the member's name in place of "@name" and without one. */
const LINES: Readonly<Record<string, readonly [string, string]>> = {
  kick: ['تم إخراج @name من الغرفة', 'تم إخراج المستخدم من الغرفة'],
  mute: ['تم كتم @name', 'تم الكتم'],
  unmute: ['تم فك كتم @name', 'تم فك الكتم'],
  ban: ['تم حظر @name من الغرفة', 'تم حظر الغرفة'],
  unban: ['تم فك حظر @name', 'تم فك حظر الغرفة'],
  admin_upsert: ['تم تحديث صلاحية @name', 'تم تحديث صلاحية مشرف'],
  admin_delete: ['تم حذف صلاحية @name', 'تم حذف صلاحية مشرف'],
  block_pc: ['تم حظر جهاز @name', 'تم حظر الجهاز'],
  block_ip: ['تم حظر IP @name', 'تم حظر IP'],
  band_pc: ['تم حظر جهاز @name على السيرفر', 'تم حظر جهاز على السيرفر'],
  band_ip: ['تم حظر IP @name على السيرفر', 'تم حظر IP على السيرفر'],
  final_ban: ['تم حظر @name نهائياً', 'تم الحظر النهائي'],
  final_unban: ['تم فك الحظر النهائي عن @name', 'تم فك الحظر النهائي'],
  mic_pull: ['تم سحب المايك من @name', 'تم سحب المايك'],
  mic_pull_all: ['تم سحب كل المايكات', 'تم سحب كل المايكات'],
  mic_pull_all_except_me: ['تم سحب كل المايكات عدا المشرف', 'تم سحب كل المايكات عدا المشرف'],
  mic_pull_all_but_selected: ['تم سحب كل المايكات عدا @name', 'تم سحب كل المايكات عدا مستخدم محدد'],
  mic_give: ['تم إعطاء المايك لـ @name', 'تم إعطاء المايك'],
  mic_duplex: ['تم تفعيل المشاركة على المايك مع @name', 'تم تفعيل المشاركة على المايك'],
  camera_disable: ['تم إيقاف كاميرا @name', 'تم إيقاف الكاميرا'],
  unblock_pc: ['تم فك حظر جهاز @name', 'تم فك حظر الجهاز'],
  unblock_ip: ['تم فك حظر IP @name', 'تم فك حظر IP'],
  unband_pc: ['تم فك حظر جهاز السيرفر عن @name', 'تم فك حظر جهاز السيرفر'],
  unband_ip: ['تم فك حظر IP السيرفر عن @name', 'تم فك حظر IP السيرفر'],
};

/** Those after which the member is gone, as soon as the server confirms it. */
const REMOVALS = ['kick', 'ban', 'block_pc', 'block_ip', 'band_pc', 'band_ip', 'final_ban'];

function lineOf(action: string, name: string): string {
  if (action === 'mic_time_reset') {
    return name ? tr('system_mic_time_renewed_for', { name }) : tr('system_mic_time_renewed');
  }
  if (action === 'mic_time_unlimited') {
    return name ? tr('system_mic_time_unlimited_for', { name }) : tr('system_mic_time_unlimited');
  }
  const lines = Object.hasOwn(LINES, action) ? LINES[action] : undefined;
  const [withName, withoutName] = lines ?? [`${action} @name`, action];
  return name ? withName.replace('@name', () => name) : withoutName;
}

function applyToMember(member: Member, action: string, role: string): void {
  if (action === 'mute') member.textMuted = true;
  if (action === 'unmute') member.textMuted = false;
  if (action === 'camera_disable') member.isCameraOn = false;
  if (action === 'admin_upsert' && role === 'admin') member.rank = 2;
  if (action === 'admin_upsert' && role === 'mod') member.rank = 1;
  if (action === 'admin_delete' && [1, 2].includes(member.rank)) member.rank = 0;
}

/** Whether the action takes the microphone from the user, if they have it. */
function takesOwnMic(action: string, target: number, actor: string): boolean {
  const own = ownMicNameId();
  switch (action) {
    case 'mic_pull':
      return target === own;
    case 'mic_pull_all':
      return true;
    case 'mic_pull_all_but_selected':
      return target !== own;
    case 'mic_pull_all_except_me':
      // Some servers name who asked as the target, others the member whose menu it was asked in.
      return !sameNick(actor, model.ownNickname) && (target <= 0 || target !== own);
    default:
      return false;
  }
}

export const moderationHandlers: MessageHandlers = {
  ROOM_MOD_EVENT(data) {
    const action = textOf(data.action);
    if (action === '') return;
    const target = integerOf(data.targetNameId);
    const actor = plainNick(textOf(data.actorNickname));
    const member = model.room.members.find(target);
    if (member) applyToMember(member, action, textOf(data.role).toLowerCase());
    if (member && REMOVALS.includes(action)) schedulePresenceRefresh();
    if (takesOwnMic(action, target, actor)) stopOwnMic();

    const name =
      textOf(data.targetNickname) || member?.nickname || (target > 0 ? `#${target}` : '');
    appendSystemLine(lineOf(action, name), { actor });
    repaintMembers();
  },
};

interface Moderation {
  readonly action: ModerationAction;
  readonly targetNameId: number;
  readonly reason?: string;
  readonly durationSec?: number;
}

/** Acts on a member of the room. */
export function moderate({ targetNameId, ...moderation }: Moderation): Promise<Outcome> {
  return askAbout(targetNameId, (transport, member) =>
    transport.roomMod({
      ...moderation,
      targetNameId,
      roomNo: model.room.number,
      targetNickname: member.nickname,
      targetIp: member.ip,
      targetHdd: member.diskId,
      targetCpu: member.processorId,
      targetConId: member.countryId,
      targetCountryAr: member.countryAr,
      targetCountryEn: member.countryEn,
    }),
  );
}

/** Stops everybody's writing in an emergency, or allows it again. */
export function lockWriting(isLocked: boolean): Promise<Outcome> {
  return ask((transport) =>
    transport.roomMod({
      action: isLocked ? 'owner_write_lock_on' : 'owner_write_lock_off',
      reason: 'owner_emergency_write_control',
      targetNameId: 0,
      roomNo: model.room.number,
    }),
  );
}

/** What moderators may know of a member, null when the server doesn't tell. */
export async function readMemberInformation(targetNameId: number): Promise<Data | null> {
  const roomNo = model.room.number;
  const outcome = await ask((transport) =>
    transport.request('USER_INFO', { roomNo, targetNameId }),
  );
  return outcome.status === 'done' && isMap(outcome.reply.user) ? outcome.reply.user : null;
}

export function changeRoomPassword(change: {
  readonly kind: 'master' | 'admin';
  readonly oldPassword: string;
  readonly newPassword: string;
  /** The room's code, which only the master password needs. */
  readonly code: string;
}): Promise<Outcome> {
  const { kind, oldPassword, newPassword, code } = change;
  return ask((transport) =>
    transport.request('ROOM_PASSWORD_CHANGE', {
      roomNo: model.room.number,
      kind,
      oldPassword: oldPassword.trim(),
      newPassword: newPassword.trim(),
      code: code.trim() || undefined,
    }),
  );
}
