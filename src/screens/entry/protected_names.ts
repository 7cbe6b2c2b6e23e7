import { safeAvatarIndex } from '../../account/login_profiles';
import { isExpired } from '../../account/owned/expiry';
import { readName } from '../../account/owned/own_name';
import { controlPanel } from '../../remote/control_panel';
import { requestNameToken } from '../../remote/name_token';
import { isAccepted } from '../../remote/outcome';
import { integerOf, isJsonObject, listOf } from '../../text/lenient_json';

/** A name that belongs to the user's account. */
export interface ProtectedName {
  readonly id: number;
  readonly nickname: string;
  readonly avatar: number;
}

/** The names of the signed-in account: those that have not expired, or all. Null if they can't be loaded. */
export async function loadProtectedNames(
  which: 'usable' | 'all' = 'usable',
): Promise<readonly ProtectedName[] | null> {
  const reply = await controlPanel.getJson('/names?limit=200').catch(() => null);
  if (!isAccepted(reply)) return null;
  return listOf(reply.data)
    .filter(isJsonObject)
    .flatMap(readName)
    .filter(({ id, endsAt }) => integerOf(id) > 0 && (which === 'all' || !isExpired(endsAt)))
    .map(({ id, nickname, avatar }) => ({
      id: integerOf(id),
      nickname,
      avatar: safeAvatarIndex(avatar),
    }));
}

/** Whether the server confirms that the name is the user's. */
export async function confirmOwnName({ id }: ProtectedName): Promise<boolean> {
  return (await requestNameToken(id)).status === 'done';
}
