/*
 * Describes, as plain data, a card that only tells whether the page texts are set and a card of
 * notes that are typed in place, the second of them behind a column permission.
 */
import { column, type FormCard } from '../card';

/**
 * Any text that isn't empty counts as set, even one of blanks.
 */
const setText = (html: string): string => (html ? '已设置' : '未设置');

export const otherCards: readonly FormCard[] = [
  {
    key: 'pageTexts',
    title: '报单页内容',
    note: '支持 HTML',
    rows: [
      { key: 'planHtml', label: '下单方案', kind: 'value', text: ({ planHtml }) => setText(planHtml) },
      { key: 'reportPopupsTip', label: '弹窗提示', kind: 'value', text: ({ reportPopupsTip }) => setText(reportPopupsTip) },
    ],
  },
  {
    key: 'notes',
    title: '备注',
    note: '仅后台可见，报单端不展示',
    rows: [
      { key: 'note', label: '管理员备注', kind: 'multiline', placeholder: '选填' },
      { key: 'adminNote2', label: '管理员备注2', kind: 'multiline', placeholder: '选填', permission: column('adminNote2') },
    ],
  },
];
