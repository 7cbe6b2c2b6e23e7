/*
 * Lets a moderator mute a member's texts and voice, their camera, or both, and lift such mutes.
 * The rights decide which scopes and buttons the form offers. Each chosen scope becomes a request
 * of its own, so muting can succeed in part, and the form then reports both results in one notice.
 * Unmuting is a single request without a scope.
 */
import pause from '@material-symbols/svg-400/rounded/pause_circle.svg';
import { useState } from 'react';
import { tr, withColon } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { failureText } from '../../../remote/outcome';
import { moderate } from '../../../session/members/moderation';
import { canApplyTo, canModerate } from '../../../session/members/rights';
import { showDialog } from '../../../ui/dialogs';
import { ChoiceTile, ChoiceTiles, SelectField, TextField } from '../../../ui/fields';
import { RequestForm } from '../../../ui/request_form';
import { showNotice } from '../../../ui/snack_bars';
import { showFormOutcome } from '../../shared/request_feedback';
import { durationChoices, QUARTER_HOUR } from './durations';
import { MemberName } from './member_name';
import { withName } from './with_name';

/** Opens the form for muting a member or their camera for a while, and for unmuting them. */
export function showMuteDialog(member: Member): void {
  void showDialog({
    label: withName(tr('stop_user'), member.nickname),
    content: (close) => <MuteForm member={member} onClose={() => close()} />,
  });
}

interface MuteFormProps {
  readonly member: Member;
  readonly onClose: () => void;
}

/** On the server, a single action mutes writing, private messages and speaking together. */
const SCOPES = [
  { action: 'mute', labels: ['writing', 'private_chats', 'talking'] },
  { action: 'camera_disable', labels: ['camera'] },
] as const;

type Scope = (typeof SCOPES)[number];

/**
 * Names a scope on its tile and in failure lines. The `mute` scope, for instance, gives its three
 * translated labels with bullets between them.
 */
const scopeName = ({ labels }: Scope) => labels.map((label) => tr(label)).join(' • ');

function MuteForm({ member, onClose }: MuteFormProps) {
  // `canModerate` is checked too, because the menu also opens this dialog for members whose mute
  // the user may only lift. The list is then empty, and the form shows neither the fields nor the
  // mute button.
  const offered = SCOPES.filter(({ action }) => canModerate(member) && canApplyTo(member, action));
  const canMute = offered.length > 0;
  // Everything on offer starts selected. `includes` and the removal filter compare scopes by
  // identity, which works across renders because `offered` holds the objects of `SCOPES`
  // themselves and not copies.
  const [chosen, setChosen] = useState<readonly Scope[]>(offered);
  const [durationSec, setDuration] = useState<number>(QUARTER_HOUR);
  const [reason, setReason] = useState('');

  // Returns the text of what went wrong, or undefined once at least one scope was applied.
  const mute = async () => {
    if (chosen.length === 0) return tr('select_one_mute_scope');
    const failures: string[] = [];
    // The requests go out one after the other, and a failed one doesn't stop the rest.
    for (const scope of chosen) {
      // A reason that is blank after trimming is replaced by the word `stop`, so the request
      // always carries one.
      const measure = { action: scope.action, durationSec, reason: reason.trim() || 'stop' };
      const outcome = await moderate(member, measure);
      if (outcome.status !== 'done')
        failures.push(`${withColon(scopeName(scope))} ${failureText(outcome)}`);
    }
    // Only a complete failure counts as an error of the form. If both scopes are chosen and just
    // the camera fails, 1 differs from 2, so the notice gives the success text and, on a second
    // line, the camera's failure.
    if (failures.length === chosen.length) return failures.join('\n');
    const doneText = withName(tr('stop_applied'), member.nickname);
    showNotice(tr('moderation'), [doneText, ...failures].join('\n'));
    return undefined;
  };
  const unmute = async () => {
    const outcome = await moderate(member, { action: 'unmute' });
    const successText = withName(tr('user_unmuted'), member.nickname);
    return showFormOutcome(outcome, tr('moderation'), successText);
  };
  // Independent of `canMute`: a muted member whom the user may also mute again gets both buttons,
  // with the one for unmuting first.
  const canUnmute = isMutedByModerator(member) && canApplyTo(member, 'unmute');
  return (
    <RequestForm
      actions={[
        ...(canUnmute ? [{ label: tr('remove_stop'), send: unmute }] : []),
        ...(canMute ? [{ label: tr('stop_user'), send: mute }] : []),
      ]}
      icon={pause}
      onClose={onClose}
      title={tr('stop_user')}
    >
      <MemberName member={member} />
      {canMute && (
        <>
          <ChoiceTiles isStacked label={tr('stop_scope')}>
            {offered.map((scope) => (
              <ChoiceTile
                isOn={chosen.includes(scope)}
                key={scope.action}
                label={scopeName(scope)}
                onChange={(isOn) =>
                  setChosen(isOn ? [...chosen, scope] : chosen.filter((other) => other !== scope))
                }
              />
            ))}
          </ChoiceTiles>
          <SelectField
            choices={durationChoices()}
            label={tr('duration')}
            onChange={setDuration}
            value={durationSec}
          />
          <TextField label={tr('reason_optional')} rows={2} onChange={setReason} text={reason} />
        </>
      )}
    </RequestForm>
  );
}

/** Whether a moderator has muted the member in any way. */
export function isMutedByModerator({
  textMuted,
  privateMuted,
  audioMuted,
  cameraMuted,
}: Member): boolean {
  // One flag is enough. The moderation menu relies on this as well, to offer the dialog for
  // members whom the user can't moderate but may unmute.
  return textMuted || privateMuted || audioMuted || cameraMuted;
}
