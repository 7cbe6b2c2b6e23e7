/*
 * Shows a form that collects the method, scope, duration and reason of a ban and hands them to a
 * `ban` function. The caller can supply that function; otherwise the request goes through
 * `moderate`. The user's rights over the member decide the initial scope and whether the scope can
 * be changed. Method and scope together select the action code from a table, and the outcome
 * becomes feedback in the form.
 */
import shield from '@material-symbols/svg-400/rounded/shield.svg';
import { useState } from 'react';
import { tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import type { Outcome } from '../../../remote/outcome';
import { type Moderation, moderate } from '../../../session/members/moderation';
import { canApplyTo } from '../../../session/members/rights';
import { showDialog } from '../../../ui/dialogs';
import { ChoiceTile, ChoiceTiles, SelectField, TextField } from '../../../ui/fields';
import { RequestForm } from '../../../ui/request_form';
import { showFormOutcome } from '../../shared/request_feedback';
import { durationChoices, FOREVER } from './durations';
import { MemberName } from './member_name';
import { withName } from './with_name';

/**
 * The outcome must be passed on, since the form derives its success or failure message from it.
 */
type Ban = (measure: Moderation) => Promise<Outcome>;

/**
 * Opens the form for banning somebody from the room. `ban` sends the request, and is required for
 * people who are not members, such as visitors at the door.
 */
export function showBanDialog(
  member: Member,
  ban: Ban = (measure) => moderate(member, measure),
): void {
  void showDialog({
    label: withName(tr('ban'), member.nickname),
    content: (close) => <BanForm ban={ban} member={member} onClose={() => close()} />,
  });
}

interface BanFormProps {
  readonly member: Member;
  readonly ban: Ban;
  readonly onClose: () => void;
}

/**
 * The moderation actions, by who may lift the ban (the room's staff, or only higher ranks) and how it
 * identifies the person (by device or IP address). All of these bans apply only to this room.
 */
const ACTIONS = {
  room: { device: 'block_pc', address: 'block_ip' },
  server: { device: 'band_pc', address: 'band_ip' },
} as const;

function BanForm({ member, ban, onClose }: BanFormProps) {
  // The device action stands for its whole scope: the right to `block_pc` also decides about
  // `block_ip`, and `band_pc` about `band_ip`. The choice of method is therefore independent of
  // these two checks.
  const canBanInRoom = canApplyTo(member, 'block_pc');
  const canBanAtServer = canApplyTo(member, 'band_pc');
  const [method, setMethod] = useState<'device' | 'address'>('device');
  // Somebody who can't ban in the room starts with the server scope, and the tile that would
  // switch back is disabled for them. This is an initial value, so later renders don't undo the
  // user's choice.
  const [banScope, setBanScope] = useState<keyof typeof ACTIONS>(canBanInRoom ? 'room' : 'server');
  // The ban is unlimited unless the moderator picks a period. `FOREVER` is 0, so a check for
  // truthiness would mistake it for a missing duration.
  const [durationSec, setDuration] = useState(FOREVER);
  const [reason, setReason] = useState('');

  const send = async () => {
    // For example, the server scope with the address method gives `band_ip`. A reason of nothing
    // but spaces is replaced by `ban`, so the request carries a reason even if the field was left
    // blank.
    const outcome = await ban({
      action: ACTIONS[banScope][method],
      durationSec,
      reason: reason.trim() || 'ban',
    });
    const successText = withName(tr('ban_applied'), member.nickname);
    return showFormOutcome(outcome, tr('moderation'), successText);
  };
  return (
    <RequestForm
      actions={[{ label: tr('ban'), send, tone: 'danger' }]}
      icon={shield}
      onClose={onClose}
      title={tr('ban')}
    >
      <MemberName member={member} />
      <ChoiceTiles isStacked label={tr('ban_method')}>
        <ChoiceTile
          group="by"
          isOn={method === 'device'}
          label={tr('block_by_device')}
          onChange={() => setMethod('device')}
        />
        <ChoiceTile
          group="by"
          hint={tr('block_by_ip_note')}
          isOn={method === 'address'}
          label={tr('block_by_ip')}
          onChange={() => setMethod('address')}
        />
      </ChoiceTiles>
      <SelectField
        choices={durationChoices()}
        label={tr('duration')}
        onChange={setDuration}
        value={durationSec}
      />
      {canBanAtServer && (
        <ChoiceTile
          hint={tr('server_wide_block_note')}
          isDisabled={!canBanInRoom}
          isOn={banScope === 'server'}
          label={tr('server_wide_block')}
          onChange={(isOn) => setBanScope(isOn ? 'server' : 'room')}
        />
      )}
      <TextField label={tr('reason_optional')} rows={2} onChange={setReason} text={reason} />
    </RequestForm>
  );
}
