/*
 * Turns each supplied port into bindings between the outside world and the settings; a port that
 * is left out binds nothing. Conditions and values are passed as functions, so the binding can
 * evaluate them again when an observable they read changes. Window, calls and online state choose
 * the mode, while autorun and staying on top are sent out to the shell.
 */
import type { AppSettingsPorts, WatermarkPort } from '../../application/facade/ports';
import type { PortsBinding } from '../ports/PortsBinding';
import type { AppSettings } from './AppSettingsModel';

const SIP_ADDRESS = /sip\/+[a-z\d.]+-[a-z\d]/;

/** A name as it lies over the video. Of a SIP address, that is only the part after the server. */
function formatWatermarkName(name: string): string {
  // 'sip//conf.example.org-1001-a' matches and splits at the hyphens, which gives '1001'. A plain
  // 'sip' does not match and is kept whole, in lower case.
  const text = name.toLowerCase();
  return (SIP_ADDRESS.test(text) && text.split('-')[1]) || text;
}

function readWatermark(port: WatermarkPort): string | undefined {
  if (!port.isEnabled?.()) return undefined;
  // With || an empty name also falls through to the number, and an empty number becomes undefined.
  return port.getParticipantName?.() || port.getAuthUserNumber?.() || undefined;
}

/** How the application settings follow the world outside, and what they tell it. */
export function bindAppSettings(settings: AppSettings, ports: AppSettingsPorts, binding: PortsBinding): void {
  const { appStateStore, userConnectionStateStore, onlineMode, actionsOrchestrator, watermark } = ports;
  const { sendIsAutorunToShell, hasCallInProgress, sendIsAlwaysOnTopInCallToShell } = ports;

  if (appStateStore) binding.whenever(() => appStateStore.screenFull.active, settings.setCompactMode);

  if (sendIsAutorunToShell) {
    binding.watch(() => settings.isAutoRun, sendIsAutorunToShell, { fireImmediately: true });
  }

  if (userConnectionStateStore) {
    // The set-up has no place for a call.
    binding.whenever(
      () => settings.isInitialSetupMode && userConnectionStateStore.state.hasIncomingAvailable(),
      settings.setWorkspaceMode,
    );
  }

  if (onlineMode) {
    const isOnline = () => onlineMode.hasAvailable?.() ?? false;
    // Two conditions lead to the same mode: this one also turns true when full screen ends during
    // online mode, the next one when online mode begins in full screen.
    binding.whenever(() => isOnline() && !onlineMode.hasActiveFullscreen?.(), settings.setOnlineMode);
    binding.whenever(isOnline, settings.setOnlineMode);
    binding.whenever(
      () => !isOnline() && !settings.isInitialSetupMode && !settings.isDeepLinkMode,
      settings.setWorkspaceMode,
      { fireImmediately: true },
    );
  }

  if (actionsOrchestrator) {
    binding.holdKey(
      () => settings.isCompactOrSuperCompactMode,
      (handler) => actionsOrchestrator.setKeyAltHUpNextAction(handler),
      () => (settings.isSuperCompactMode ? settings.setCompactMode() : settings.setSuperCompactMode()),
    );
  }

  if (hasCallInProgress && sendIsAlwaysOnTopInCallToShell) {
    binding.watch(() => hasCallInProgress() && settings.isAlwaysOnTopInCall, sendIsAlwaysOnTopInCallToShell);
  }

  if (watermark) {
    // An undefined name clears the watermark, so switching it off removes the old text.
    binding.watch(
      () => readWatermark(watermark),
      (name) => (name ? settings.setWatermarkVideo(formatWatermarkName(name)) : settings.resetWatermarkVideo()),
    );
  }
}
