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
  const look = profileOfMember(member);
  let wasThere = false;
  const profile: OptimisticValue<Profile> = new OptimisticValue(
    `profile ${look.id}`,
    async () => {
      const { isLoaded, value } = profile;
      const ids = [value.id, String(member.nameId)].map(cleanId).filter(Boolean);
      const all = await Promise.all(
        [...new Set(ids)].map((id) => search(id, member, value.isLiked)),
      );
      // The older way alone leaves out much.
      const found = all.filter(({ isAnswered }) => isAnswered || !toChange);
      const most = Math.max(...found.map(({ score }) => score));
      const told = found.find(({ score }) => score === most)?.profile;
      if (told) {
        wasThere = true;
        const named = { ...told, name: told.name || member.nickname };
        return toChange && isLoaded ? filledUp(named, value) : named;
      }
      // Of a profile that was there, this only says that the server is in trouble.
      return !wasThere && found.some(({ isNone }) => isNone) ? undefined : null;
    },
    look,
  );
  return profile;
}

/** Asks for the profile of that id, over the newer way and the older one. */
async function search(id: string, { nickname, writtenName }: Member, wasLiked: boolean) {
  const view = ownWrittenName();
  const self = (!nickname || sameNick(nickname, model.ownNickname)) && { self: '1' };
  const who = { id, hdd: model.installId, view, nickname: writtenName || view };
  const [newer, older, photos] = await Promise.all([
    answerTo(ask('get', { ...who, ...self })),
    answerTo(getForm('getProfMobs.php', who)),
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
    profile: richer && poorer ? filledUp(richer, poorer) : richer,
    score: Math.max(...answers.map(richness)),
    /** The newer way has answered, if only by a refusal. */
    isAnswered,
    /** Neither has a profile, and that was no failure. There may be one all the same. */
    isNone: isAnswered && !richer && [newer, older].some((answer) => answer instanceof Object),
  };
}

/** What an answer leaves out is as it is known otherwise. */
function filledUp(profile: Profile, known: Profile): Profile {
  const kept = [...known.answeredFields].filter((field) => !profile.answeredFields.has(field));
  const fields = Object.fromEntries(kept.map((field) => [field, known[field]]));
  return { ...profile, ...fields, answeredFields: new Set([...profile.answeredFields, ...kept]) };
}
