import type { SelectOption } from '@/utils/dict';

export interface FormRow<Form> {
  readonly key: keyof Form & string;
  readonly label: string;
  /** "value" only shows; "choice" has its options in view, "select" in the phone's picker. */
  readonly kind: 'text' | 'decimal' | 'multiline' | 'choice' | 'select' | 'switch' | 'date' | 'value';
  readonly options?: readonly SelectOption[];
  readonly placeholder?: string;
  readonly hint?: string;
  readonly unit?: string;
  readonly required?: boolean;
  readonly maxLength?: number;
  /** Label above the control. */
  readonly below?: boolean;
  readonly disabled?: boolean;
  /** Absent: always. */
  readonly shown?: boolean;
  /** After the user changed the value. */
  readonly changed?: () => void;
}
