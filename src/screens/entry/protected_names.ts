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

/**
 * Loads the names of the signed-in account, by default only those that haven't expired. Resolves
 * with null if this fails.
 */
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

/** Resolves with whether the server confirms that the name belongs to the user. */
export async function confirmOwnName({ id }: ProtectedName): Promise<boolean> {
  return (await requestNameToken(id)).status === 'done';
}
