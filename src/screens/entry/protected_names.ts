import { safeAvatarIndex } from '../../account/login_profiles';
import { platform } from '../../platform/platform';
import { controlPanel } from '../../remote/control_panel';
import { type Data, integerOf, isMap, listOf, textOf } from '../../text/lenient';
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
    .filter((name) => integerOf(name.id) > 0 && textOf(name.nickname) && !isExpired(name))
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

function isExpired({ date_end }: Data): boolean {
  const end = parseServerDate(textOf(date_end).replaceAll('/', '-'), { endOfDay: true });
  return end !== null && platform.clock.now() > end.getTime();
}
