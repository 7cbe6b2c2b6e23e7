import type { VoiceParticipants } from '../../media/voice_routes';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { type MicSpeaker, micSeats, micSpeakers } from './mic_places';

/** Who speaks in the room and who hears it, as it decides about the ways of their voices. */
export function voiceParticipants(): Omit<VoiceParticipants, 'isMicOpen' | 'isServerSilent'> {
  const { number, members, heardInCall, soundMuted } = model.room;
  const own = model.ownNameId;
  const nameIdOf = ({ isOwn, member }: MicSpeaker) => (isOwn ? own : (member?.nameId ?? 0));
  const atMic = micSpeakers();
  const speakers = atMic.map(nameIdOf);
  const hears = ({ nameId, outputMuted }: Member) =>
    !speakers.includes(nameId) && !(nameId === own ? soundMuted : outputMuted);
  return {
    number,
    own,
    speakers,
    listeners: members.all.filter(hears).map(({ nameId }) => nameId),
    seats: micSeats().map((speaker) => (speaker && !speaker.isOwn ? nameIdOf(speaker) : null)),
    muted: atMic.filter(({ member }) => member?.micSelfMuted).map(nameIdOf),
    heardInCall,
    isSoundMuted: soundMuted,
  };
}
