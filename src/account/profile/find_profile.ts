import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import { getForm } from '../../remote/form_api';
import { OptimisticValue } from '../../remote/optimistic_value';
import { ownWrittenName } from '../../session/own_member';
import { type JsonObject, objectOf } from '../../text/lenient_json';
import { answerTo, ask } from './profile_server';
import { cleanId, type Profile, profileOfMember, readProfile, richness } from './records';

/**
 * The profile of a member; until the server has told it, or where it tells none, what the room knows of them. Where it
 * is there `toChange`, nothing that an answer leaves out counts as empty: it would be saved so.
 */
export function findProfile(member: Member, toChange = false): OptimisticValue<Profile> {
  const fromRoom = profileOfMember(member);
  let wasFound = false;
  const profile: OptimisticValue<Profile> = new OptimisticValue(
    `profile ${fromRoom.id}`,
    async () => {
      const { isLoaded, value } = profile;
      const ids = [value.id, String(member.nameId)].map(cleanId).filter(Boolean);
      const results = await Promise.all(
        [...new Set(ids)].map((id) => fetchProfile(id, member, value.isLiked)),
      );
      // The older way alone leaves out much.
      const usable = results.filter(({ isAnswered }) => isAnswered || !toChange);
      const topScore = Math.max(...usable.map(({ score }) => score));
      const best = usable.find(({ score }) => score === topScore)?.profile;
      if (best) {
        wasFound = true;
        const named = { ...best, name: best.name || member.nickname };
        return toChange && isLoaded ? withMissingFields(named, value) : named;
      }
      // Of a profile that was there, this only says that the server is in trouble.
      return !wasFound && usable.some(({ isNone }) => isNone) ? undefined : null;
    },
    fromRoom,
  );
  return profile;
}

/** Asks for the profile of that id, over the newer way and the older one. */
async function fetchProfile(id: string, { nickname, writtenName }: Member, wasLiked: boolean) {
  const view = ownWrittenName();
  const self = (!nickname || sameNick(nickname, model.ownNickname)) && { self: '1' };
  const fields = { id, hdd: model.installId, view, nickname: writtenName || view };
  const [newer, older, photos] = await Promise.all([
    answerTo(ask('get', { ...fields, ...self })),
    answerTo(getForm('getProfMobs.php', fields)),
    answerTo(getForm('getProfImg.php', { id })),
  ]);
  const { profitems } = objectOf(older);
  const { profimages } = objectOf(photos);
  const answers: JsonObject[] = [
    { profimages, ...objectOf(newer) },
    { profitems, profimages },
  ];
  const [richer, poorer] = answers
    .sort((one, other) => richness(other) - richness(one))
    .map((answer) => readProfile(answer, id, wasLiked));
  const isAnswered = newer !== null;
  return {
    profile: richer && poorer ? withMissingFields(richer, poorer) : richer,
    score: Math.max(...answers.map(richness)),
    /** The newer way has answered, if only by a refusal. */
    isAnswered,
    /** Neither has a profile, and that was no failure. There may be one all the same. */
    isNone: isAnswered && !richer && [newer, older].some((answer) => answer instanceof Object),
  };
}

/** What an answer leaves out is as it is known otherwise. */
function withMissingFields(profile: Profile, known: Profile): Profile {
  const missing = [...known.answeredFields].filter((field) => !profile.answeredFields.has(field));
  const fields = Object.fromEntries(missing.map((field) => [field, known[field]]));
  return {
    ...profile,
    ...fields,
    answeredFields: new Set([...profile.answeredFields, ...missing]),
  };
}
