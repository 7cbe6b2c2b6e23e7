/*
 * Opens a dialog in which the user picks a category, adds details and sends both to reportMember
 * together with the member's id and nickname. The form keeps the two inputs in its own state, and
 * the category decides whether the details are required. The outcome of the request goes through
 * showFormOutcome, and its result is returned to RequestForm.
 */
import flag from '@material-symbols/svg-400/rounded/flag.svg';
import { useState } from 'react';
import { tr } from '../../i18n/translations';
import { reportMember } from '../../session/members/warnings';
import { showDialog } from '../../ui/dialogs';
import { SelectField, TextField } from '../../ui/fields';
import { RequestForm } from '../../ui/request_form';
import { showFormOutcome } from '../shared/request_feedback';

/**
 * `as const` keeps each value as a literal type, so Category below becomes the union of '1' to
 * '8'. The select field offers the entries in this order.
 */
const CATEGORIES = [
  { value: '1', label: 'report_category_sexual' },
  { value: '2', label: 'report_category_violent' },
  { value: '3', label: 'report_category_abusive' },
  { value: '4', label: 'report_category_spam' },
  { value: '5', label: 'report_category_rating' },
  { value: '6', label: 'report_category_illegal' },
  { value: '7', label: 'report_category_impersonation' },
  { value: '8', label: 'report_category_other' },
] as const;

type Category = (typeof CATEGORIES)[number]['value'];

/**
 * Preselected when the form opens. The type of the category state makes the compiler reject a
 * value that isn't in CATEGORIES.
 */
const ABUSE = '3';
const OTHER = '8';
/**
 * Applies only to OTHER and is compared with the trimmed length: "  ab " counts as 2 and keeps the
 * button disabled, "abc" enables it.
 */
const MIN_REASON_LENGTH = 3;

/** Lets the user report a member to the operators of the service. */
export function showReportDialog(nameId: number, nickname: string): void {
  void showDialog({
    label: tr('report'),
    content: (close) => <ReportForm nameId={nameId} nickname={nickname} onClose={() => close()} />,
  });
}

interface ReportFormProps {
  readonly nameId: number;
  readonly nickname: string;
  readonly onClose: () => void;
}

function ReportForm({ nameId, nickname, onClose }: ReportFormProps) {
  const [category, setCategory] = useState<Category>(ABUSE);
  const [detail, setDetail] = useState('');
  const isOther = category === OTHER;

  const report = async () => {
    const outcome = await reportMember({
      category,
      detail,
      targetNameId: nameId,
      targetNickname: nickname,
    });
    return showFormOutcome(outcome, tr('report'), tr('report_sent'));
  };
  return (
    <RequestForm
      actions={[
        {
          label: tr('send_report'),
          send: report,
          disabled: isOther && detail.trim().length < MIN_REASON_LENGTH,
        },
      ]}
      icon={flag}
      onClose={onClose}
      title={tr('report')}
    >
      <SelectField
        choices={CATEGORIES.map(({ value, label }) => ({ value, label: tr(label) }))}
        label={tr('report_reason')}
        onChange={setCategory}
        value={category}
      />
      <TextField
        hint={isOther ? tr('report_other_hint') : undefined}
        label={tr('report_details')}
        rows={3}
        onChange={setDetail}
        text={detail}
      />
    </RequestForm>
  );
}
