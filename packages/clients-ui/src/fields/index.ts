export { Field, FIELD_EMAIL_PATTERN, FIELD_TEL_PATTERN, type FieldProps } from './Field/Field';
export { FieldHelperText, type FieldHelperTextProps } from './Field/FieldHelperText';
export { FieldInput, type FieldInputAttributes } from './Field/FieldInput';
export { FieldUnderline } from './Field/FieldUnderline';
export { FloatingLabel, type FloatingLabelProps } from './Field/FloatingLabel';
export { Outline, type OutlineProps } from './Field/Outline';
export { FileUpload, type FileUploadProps } from './FileUpload/FileUpload';
export { FilterField, type FilterFieldProps } from './FilterField/FilterField';
export { FilterFieldBase, type FilterFieldBaseProps, FilterFieldHelperText } from './FilterField/FilterFieldBase';
export {
  BoundCheckbox,
  type BoundCheckboxProps,
  BoundSelect,
  type BoundSelectProps,
  BoundTextField,
  type BoundTextFieldProps,
  BoundToggleSwitch,
  type BoundToggleSwitchProps,
  type FieldBinding,
} from './BoundFields/BoundFields';
export { DialpadField, DialpadFieldHelperText, type DialpadFieldProps } from './DialpadField/DialpadField';
export { FieldBox, type FieldBoxProps } from './FieldBox/FieldBox';
export { FieldDropdown, type FieldDropdownMenuState, type FieldDropdownProps } from './FieldDropdown/FieldDropdown';
export { FileInput, type FileInputProps } from './FileInput/FileInput';
export { ImageUploaderField, type ImageUploaderFieldProps } from './ImageUploaderField/ImageUploaderField';
