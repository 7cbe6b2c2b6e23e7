/*
 * Reduces the speakers, listeners and seats of the room model to name ids, to which
 * `SessionVoice.updateParticipants` adds the state of the microphone and the connection before
 * applying them.
 */
import type { VoiceParticipants } from '../../media/voice_routes';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { type MicSpeaker, micSeats, micSpeakers } from './mic_places';

/** Who speaks and who listens in the room. This decides how their voices are transmitted. */
export function voiceParticipants(): Omit<VoiceParticipants, 'isMicOpen' | 'isServerSilent'> {
  const { number, members, heardInCall, soundMuted } = model.room;
  const { ownNameId } = model;
  // A speaker without a member entry becomes 0 but stays in the list.
  const nameIdOf = ({ isOwn, member }: MicSpeaker) => (isOwn ? ownNameId : (member?.nameId ?? 0));
  const atMic = micSpeakers();
  const speakers = atMic.map(nameIdOf);
  // For the user, the room's `soundMuted` decides, not the `outputMuted` of their member entry.
  const isListening = ({ nameId, outputMuted }: Member) =>
    !speakers.includes(nameId) && !(nameId === ownNameId ? soundMuted : outputMuted);
  // `seats` keeps its positions: the user's own seat, an empty one and name id 7 give null, null,
  // 7.
  return {
    roomNumber: number,
    ownNameId: ownNameId,
    speakers,
    listeners: members.all.filter(isListening).map(({ nameId }) => nameId),
    seats: micSeats().map((speaker) => (speaker && !speaker.isOwn ? nameIdOf(speaker) : null)),
    mutedSpeakers: atMic.filter(({ member }) => member?.micSelfMuted).map(nameIdOf),
    heardInCall,
    isSoundMuted: soundMuted,
  };
}
