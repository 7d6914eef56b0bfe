export { Checkbox, type CheckboxProps } from './Checkbox/Checkbox';
export { CheckboxField, type CheckboxFieldProps } from './FormFieldRow/CheckboxField';
export { FormFieldRow, type FormFieldRowProps } from './FormFieldRow/FormFieldRow';
export { Slider, type SliderProps } from './Slider/Slider';
export { SliderControl, type SliderControlProps } from './Slider/SliderControl';
export { ToggleSwitch, type ToggleSwitchProps } from './ToggleSwitch/ToggleSwitch';
