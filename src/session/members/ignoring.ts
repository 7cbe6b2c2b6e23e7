import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { type Nickname, normNick } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { readNickname } from '../../text/read_nickname';
import { showNotice } from '../../ui/snack_bars';

const KEY = 'names';
/** An older version kept them here as servers write them. */
const WRITTEN = 'nicknames';
const openBox = () => platform.storage.openEncrypted('ignored');

/** Whom the user ignores, they ignore in every room and every tab, also when the page has ended. */
export async function followIgnored(): Promise<void> {
  const box = await openBox();
  const read = () => {
    model.ignoredNicknames = (box.read(KEY) ?? []) as string[];
  };
  read();
  const written = box.read(WRITTEN) as string[] | undefined;
  if (written) {
    const names = written.map((name) => normNick(readNickname(name)));
    model.ignoredNicknames = [...new Set([...model.ignoredNicknames, ...names])];
    await box.write(KEY, model.ignoredNicknames).then(
      () => box.remove(WRITTEN),
      (error) => console.debug('[Ignored]', error),
    );
  }
  box.onChangeElsewhere(KEY, read);
}

/**
 * Whether the user wants to hear nothing of this member: no line in the room's chat, no mark, sound,
 * notification or question. What is for the user alone lies in its conversation, for when they look.
 */
export function isIgnored(nickname: Nickname): boolean {
  return model.ignoredNicknames.includes(normNick(nickname));
}

/** Ignores the member, or no longer, and tells the user which. */
export function toggleIgnored(nickname: Nickname): void {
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
