/*
 * Draws IconText, IconBadge, IconCircle and IconLanguage with fixed props, one exported story for
 * each component, so that their colours, sizes and states can be compared. The stories hold no
 * state and pass no handlers.
 */
import { IconBadge } from '../IconBadge/IconBadge';
import { IconCircle } from '../IconCircle/IconCircle';
import { IconLanguage } from '../IconLanguage/IconLanguage';
import { IconText } from './IconText';

/**
 * The second sample sets `color` and the third only `colorIcon`, so the two ways of colouring can
 * be compared.
 */
export const Texts = () => (
  <>
    <IconText icon="schedule">Starts at 10:30</IconText>
    <IconText icon="check_circle" color="green" size="small">
      Connected
    </IconText>
    <IconText icon="error" colorIcon="error" size="lessened">
      No connection
    </IconText>
  </>
);

export const Badges = () => (
  <>
    <IconBadge icon="visibility" title="12" />
    <IconBadge icon="fiber_manual_record" title="REC" color="red" />
    <IconBadge icon="check" title="Online" color="green" />
    <IconBadge icon="lock" title="Closed" color="gray" />
  </>
);

export const Circles = () => (
  <>
    <IconCircle icon="person" size="small" />
    <IconCircle icon="mic_off" color="red" />
    <IconCircle icon="group" color="blue" tooltip="Group call" />
    <IconCircle icon="check" color="green" />
    <IconCircle icon="front_hand" color="orange" size="big" />
  </>
);

export const Languages = () => (
  <>
    <IconLanguage>en</IconLanguage>
    <IconLanguage active>de</IconLanguage>
    <IconLanguage hoverable>zh</IconLanguage>
  </>
);
