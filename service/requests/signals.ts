/*
 * Passes a WebRTC signal from one member to another, either to the peer of their call or to
 * somebody in the same room. The receiver is found first, then the event is built, charged against
 * the sender's rate limit and delivered.
 */
import { integer, nameId, oneOf, optional, record, text } from '../protocol/fields';
import { Push } from '../protocol/push';
import { Refusal } from '../protocol/refusal';
import { forMember, type Operations } from './caller';

/** WebRTC signals between two clients. The service forwards their content without reading it. */
export const signals: Operations = {
  WEBRTC_SIGNAL: forMember(
    {
      scope: oneOf('call', 'room_mic', 'room_camera'),
      kind: oneOf('offer', 'answer', 'candidate', 'renegotiate', 'bye'),
      media: oneOf('audio', 'video', 'camera', 'screen'),
      callId: optional(text(100)),
      roomNo: optional(text(20)),
      toNameId: optional(nameId),
      sdp: optional(text(130_000)),
      candidate: optional(text(4000)),
      sdpMid: optional(text(100)),
      sdpMLineIndex: optional(integer(0, 1000)),
      payload: optional(record(4000)),
    },
    ({ state, room, member }, signal) => {
      const call = signal.scope === 'call' && state.calls.findFor(member, signal.callId ?? '');
      // Without a call, as in both room scopes, toNameId names the receiver among the room's
      // members.
      const target = call
        ? state.calls.peerOf(member, call)
        : room.members.get(signal.toNameId ?? 0);
      if (!target || target === member) throw new Refusal('USER_NOT_IN_ROOM');
      const { nameId: fromNameId, nickname: fromNickname, rank } = member;
      const sender = { fromNameId, fromNickname, fromType: String(rank), ts: Date.now() };
      // sender comes last so that its fields win over fields of the same name in the signal.
      const push = new Push('WEBRTC_SIGNAL_EVENT', { ...signal, ...sender });
      // Large signals cost more: a frame of length 50,000 counts as 50.
      state.rateLimits.require(member, 'signal', push.frame.length / 1000);
      target.receive(push);
      // If a call fails on a client's side, the client sends only this signal.
      if (call && signal.kind === 'bye') state.calls.end(call, 'ended');
      return {};
    },
  ),
};
