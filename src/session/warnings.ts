/*
 * Shows a moderator's warning both as a system line in the room and as a snack bar, and sends
 * warnings and reports the other way. Incoming data passes a recipient check and HTML removal
 * before anything is shown. The sending side turns down unusable input with false, before any
 * request is made.
 */
import { tr, trf } from '../i18n/translations';
import { model } from '../model/model';
import { plainNick } from '../text/chat_message';
import { Functions } from '../text/functions';
import { integerOf, pickText, textOf } from '../text/lenient';
import { showSnackBar } from '../ui/snack_bars';
import { isDone } from './requests';
import type { MessageHandlers } from './room_session';
import { localRoomNameId } from './self';
import { appendSystem } from './system_lines';

/**
 * Counted after trimming, so " a " is too short and "ok" is enough, though the text is sent
 * untrimmed.
 */
const SHORTEST_WARNING = 2;

/** Warnings of the moderators to one member, and what members report to them. */
export const warningHandlers: MessageHandlers = {
  USER_WARNING_EVENT(data) {
    const [target, own] = [integerOf(data.targetNameId), localRoomNameId()];
    // Ignored only if both ids are known and differ: target 7 is dropped for member 9, but shown
    // while the own id is still 0.
    if (target > 0 && own > 0 && target !== own) return;
    const message = Functions.removeHtmlKeepingClassicEmojis(textOf(data.message));
    if (message === '') return;
    const actor = plainNick(pickText(data, 'actorNickname', 'actor'));
    const sender = actor || trf('administration', 'الإدارة');
    appendSystem(`${tr('warning_from_label')} ${sender}: ${message}`, 'Warn');
    showSnackBar({
      title: tr('warning_message'),
      message,
      position: 'top',
      durationMs: 5000,
      tone: 'warning',
    });
  },
};

export const warningOperations = {
  async sendUserWarning(message: string, roomNo: string, targetNameId: number): Promise<boolean> {
    if (targetNameId <= 0 || message.trim().length < SHORTEST_WARNING) return false;
    return isDone((transport) => transport.userWarning({ message, roomNo, targetNameId }));
  },

  async sendUserReport(report: {
    readonly category: string;
    readonly detail: string;
    readonly targetNameId: number;
    readonly targetNickname: string;
  }): Promise<boolean> {
    if (report.targetNameId <= 0) return false;
    // The room is the one open at the time of the call; the caller doesn't pass it.
    const { RoomNo: roomNo } = model.room;
    return isDone((transport) => transport.userReport({ ...report, roomNo }));
  },
};
