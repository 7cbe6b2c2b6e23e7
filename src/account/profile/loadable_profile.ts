import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { isSameNick } from '../../model/nicknames';
import { getForm } from '../../remote/form_api';
import { LaggingValue } from '../../remote/lagging_value';
import { ownWrittenName } from '../../session/own_member';
import { type JsonObject, objectOf } from '../../text/lenient_json';
import { callProfileApi, readReply } from './profile_api';
import {
  cleanId,
  countKnownFields,
  type Profile,
  profileFromRoom,
  readProfile,
} from './profile_records';

/**
 * Returns the member's profile, which can be loaded. Until the server has sent it, or if there is none,
 * it contains what the room knows about the member. With `toChange`, fields that are missing in a reply
 * keep their known value. Otherwise saving the profile would clear them.
 */
export function loadableProfile(member: Member, toChange = false): LaggingValue<Profile> {
  const fromRoom = profileFromRoom(member);
  let wasFound = false;
  const profile: LaggingValue<Profile> = new LaggingValue(
    `profile ${fromRoom.id}`,
    async () => {
      const { isLoaded, value } = profile;
      const ids = [value.id, String(member.nameId)].map(cleanId).filter(Boolean);
      const results = await Promise.all(
        [...new Set(ids)].map((id) => fetchProfile(id, member, value.isLiked)),
      );
      // Don't edit a profile that comes only from the older API, because it leaves out many fields.
      const usable = results.filter(({ isAnswered }) => isAnswered || !toChange);
      const topScore = Math.max(...usable.map(({ score }) => score));
      const best = usable.find(({ score }) => score === topScore)?.profile;
      if (best) {
        wasFound = true;
        const named = { ...best, name: best.name || member.nickname };
        return toChange && isLoaded ? withMissingFields(named, value) : named;
      }
      // If the profile existed before, a reply without it only means that the server has a problem.
      return !wasFound && usable.some(({ isNone }) => isNone) ? undefined : null;
    },
    fromRoom,
  );
  return profile;
}

/** Requests the profile from the newer and the older API. */
async function fetchProfile(id: string, { nickname, writtenName }: Member, wasLiked: boolean) {
  const view = ownWrittenName();
  const self = (!nickname || isSameNick(nickname, model.ownNickname)) && { self: '1' };
  const fields = { id, hdd: model.installId, view, nickname: writtenName || view };
  const [newer, older, photos] = await Promise.all([
    readReply(callProfileApi('get', { ...fields, ...self })),
    readReply(getForm('getProfMobs.php', fields)),
    readReply(getForm('getProfImg.php', { id })),
  ]);
  const { profitems } = objectOf(older);
  const { profimages } = objectOf(photos);
  const replies: JsonObject[] = [
    { profimages, ...objectOf(newer) },
    { profitems, profimages },
  ];
  const [richer, poorer] = replies
    .sort((one, other) => countKnownFields(other) - countKnownFields(one))
    .map((reply) => readProfile(reply, id, wasLiked));
  const isAnswered = newer !== null;
  return {
    profile: richer && poorer ? withMissingFields(richer, poorer) : richer,
    score: Math.max(...replies.map(countKnownFields)),
    /** Whether the newer API has replied, even with a refusal. */
    isAnswered,
    /**
     * Whether neither reply has a profile and at least one of them isn't an error. The profile may still
     * exist.
     */
    isNone: isAnswered && !richer && [newer, older].some((reply) => reply instanceof Object),
  };
}

/** Fills in the fields that are missing in `profile` with those from `other`. */
function withMissingFields(profile: Profile, other: Profile): Profile {
  const missing = [...other.knownFields].filter((field) => !profile.knownFields.has(field));
  const fields = Object.fromEntries(missing.map((field) => [field, other[field]]));
  return {
    ...profile,
    ...fields,
    knownFields: new Set([...profile.knownFields, ...missing]),
  };
}
