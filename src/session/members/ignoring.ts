import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { normNick, unadorned } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { showNotice } from '../../ui/snack_bars';

const KEY = 'nicknames';
const openBox = () => platform.boxes.openSecret('ignored');

/** Whom the user ignores, they ignore in every room and every tab, also when the page has ended. */
export async function followIgnored(): Promise<void> {
  const box = await openBox();
  const read = () => {
    // An older version may have written them in another way.
    model.ignoredNicknames = ((box.read(KEY) ?? []) as string[]).map(normNick);
  };
  read();
  box.onChangeElsewhere(KEY, read);
}

/**
 * Whether the user wants to hear nothing of this member: no line in the room's chat, no mark, sound,
 * notification or question. What is for the user alone lies in its conversation, for when they look.
 */
export function isIgnored(nickname: string): boolean {
  return [nickname, unadorned(nickname)].some((name) =>
    model.ignoredNicknames.includes(normNick(name)),
  );
}

/** Ignores the member, or no longer, and tells the user which. */
export function toggleIgnored(nickname: string): void {
  const name = normNick(nickname);
  const others = model.ignoredNicknames.filter((ignored) => ignored !== name);
  const isIgnoredNow = others.length === model.ignoredNicknames.length;
  model.ignoredNicknames = isIgnoredNow ? [...others, name] : others;
  void keep(model.ignoredNicknames);
  const message = isIgnoredNow ? 'ignored_user_msg' : 'unignored_user_msg';
  showNotice(tr('ignore'), tr(message, { name: nickname }));
}

async function keep(nicknames: readonly string[]): Promise<void> {
  await (await openBox()).write(KEY, nicknames).catch((error) => console.debug('[Ignored]', error));
}
