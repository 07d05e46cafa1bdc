/** The cards to which a customer is paid; orders pay to these very records. */
import type { EntryKind } from '@/components/EntriesDialog.vue';
import { formatText } from '@/utils/format';
import { asText } from '@/utils/records';

/**
 * bankLinkNo and idCardNo have no row to type in. `belonging` ties them to the rows they depend
 * on: a changed card number outdates the first, a changed name the second.
 */
export const bankCards: EntryKind = {
  title: '银行卡信息',
  empty: '暂无银行卡',
  path: '/quenta/qntUserBankInfo',
  heading: { title: '已绑定银行卡', note: '点「编辑」把该卡带入下方表单' },
  rows: [
    { key: 'realName', label: '姓名', placeholder: '请输入姓名' },
    // Copied numbers come in groups, which banks don't take.
    { key: 'bankCardNumber', label: '卡号', placeholder: '请输入银行卡号', clean: (typed) => typed.replace(/\s/g, '') },
    { key: 'bankName', label: '银行', placeholder: '请输入银行' },
    { key: 'bankBranchName', label: '支行', placeholder: '请输入支行' },
    { key: 'phone', label: '手机号', placeholder: '请输入手机号' },
  ],
  together: [['realName', 'bankCardNumber', 'bankName', 'bankBranchName', 'bankLinkNo', 'idCardNo']],
  belonging: [
    { key: 'bankLinkNo', label: '联行号', to: ['bankCardNumber', 'bankName', 'bankBranchName'] },
    { key: 'idCardNo', label: '身份证号', to: ['realName'] },
  ],
  formTitles: ['新增银行卡', '编辑银行卡'],
  freshText: '新增一张',
  addText: '新增',
  // Gives two lines for a card, such as "王伟 / 中信银行" and below it number and branch.
  lines: ({ realName, bankName, bankCardNumber, bankBranchName }) => [
    `${formatText(realName)} / ${formatText(bankName)}`,
    `${formatText(bankCardNumber)} ${formatText(bankBranchName)}`,
  ],
  deleteQuestion: ({ realName, bankCardNumber }) => `确定删除银行卡 ${formatText(realName)} / ${formatText(bankCardNumber)}？`,
  keepsDeleted: true,
  // A name of nothing but blanks counts as missing. The number needs no trim, since `clean` takes
  // white space out of what is typed. Bank, branch and phone may stay empty.
  isComplete: ({ realName, bankCardNumber }) => Boolean(asText(realName).trim() && bankCardNumber),
  incomplete: '请填写姓名和卡号',
};
