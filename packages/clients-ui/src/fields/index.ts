export { Field, FIELD_EMAIL_PATTERN, FIELD_TEL_PATTERN, type FieldProps } from './Field/Field';
export { FieldHelperText, type FieldHelperTextProps } from './Field/FieldHelperText';
export { FieldInput, type FieldInputAttributes } from './Field/FieldInput';
export { FieldUnderline } from './Field/FieldUnderline';
export { FloatingLabel, type FloatingLabelProps } from './Field/FloatingLabel';
export { Outline, type OutlineProps } from './Field/Outline';
