export { Checkbox, type CheckboxProps } from './Checkbox/Checkbox';
export { CheckboxField, type CheckboxFieldProps } from './FormFieldRow/CheckboxField';
export { FormFieldRow, type FormFieldRowProps } from './FormFieldRow/FormFieldRow';
export { Slider, type SliderProps } from './Slider/Slider';
export { SliderControl, type SliderControlProps } from './Slider/SliderControl';
export { ToggleSwitch, type ToggleSwitchProps } from './ToggleSwitch/ToggleSwitch';
export { Label, type LabelProps } from './Label/Label';
export { Radio, type RadioProps } from './Radio/Radio';
export { RadioField, type RadioFieldProps } from './Radio/RadioField';
export {
  RadioButtonGroup,
  RadioButtonGroupItem,
  type RadioButtonGroupItemProps,
} from './RadioButtonGroup/RadioButtonGroup';
export { RadioCard, type RadioCardProps, RadioCardScrollContent } from './RadioCard/RadioCard';
export { RadioImage, type RadioImageProps } from './RadioImage/RadioImage';
export { RadioSwitch, type RadioSwitchProps } from './RadioSwitch/RadioSwitch';
export { DeviceSelect, type DeviceOption, type DeviceSelectProps } from './Select/DeviceSelect';
export { Select, type SelectProps } from './Select/Select';
export { SelectOption, type SelectOptionProps } from './Select/SelectOption';
export { SelectOutlined, type SelectOutlinedProps } from './SelectOutlined/SelectOutlined';
export { SliderField, type SliderFieldProps } from './SliderField/SliderField';
export { DialPad, DialPadKey, type DialPadKeyProps, type DialPadProps } from './DialPad/DialPad';
export { DialPadValue, type DialPadValueProps } from './DialPad/DialPadValue';
export {
  ExtendedDialPad,
  ExtendedDialPadButton,
  type ExtendedDialPadButtonProps,
  ExtendedDialPadFooter,
  ExtendedDialPadItem,
  type ExtendedDialPadItemProps,
  ExtendedDialPadKeys,
  type ExtendedDialPadKeysProps,
  ExtendedDialPadValue,
} from './ExtendedDialPad/ExtendedDialPad';
export { type SettingsToggleGroupProps, SettingsToggleGroups } from './SettingsToggleGroups/SettingsToggleGroups';
export { type SettingsToggleItemProps } from './SettingsToggleGroups/SettingsToggleItem';
