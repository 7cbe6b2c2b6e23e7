import { safeAvatarIndex } from '../../account/login_profiles';
import { isOver } from '../../account/owned/term';
import { controlPanel } from '../../remote/control_panel';
import { integerOf, isMap, listOf, textOf } from '../../text/lenient';
import { parseServerDate } from '../../text/server_date';

/** A name that belongs to the user's account. */
export interface ProtectedName {
  readonly id: number;
  readonly nickname: string;
  readonly avatar: number;
}

/** The names of the signed-in user that can be used now; null when the server doesn't tell them. */
export async function loadProtectedNames(): Promise<readonly ProtectedName[] | null> {
  const reply = await controlPanel.getJson('/names?limit=200').catch(() => null);
  if (reply?.ok !== true) return null;
  return listOf(reply.data)
    .filter(isMap)
    .filter(({ id, nickname }) => integerOf(id) > 0 && textOf(nickname))
    .filter(({ date_end }) => !isOver(parseServerDate(textOf(date_end), { endOfDay: true })))
    .map(({ id, nickname, image }) => ({
      id: integerOf(id),
      nickname: textOf(nickname),
      avatar: safeAvatarIndex(integerOf(image)),
    }));
}

/** Whether the server confirms that the name is the user's. */
export async function isOwnName({ id }: ProtectedName): Promise<boolean> {
  return (await controlPanel.issueNameToken(id).catch(() => null)) !== null;
}
