/*
 * Lists the three ways a computer can take part in a shop, each as a mode value with the texts
 * that explain it.
 */
import type { InstallationMode } from '#common/network/configuration';

/**
 * Only mode has an effect beyond display: it is the value that InstallationModeStore selects and
 * saves.
 */
interface InstallationModeOption {
  mode: InstallationMode;
  icon: string;
  title: string;
  subtitle: string;
  description: string;
  footnote: string;
}

/**
 * The title 'Additional System' is also quoted in the question that InstallationModeStore asks
 * before a second computer keeps the data, so the two texts have to change together.
 */
export const INSTALLATION_MODE_OPTIONS: readonly InstallationModeOption[] = [
  {
    mode: 'SINGLE',
    icon: 'pc-display-horizontal',
    title: 'Single System',
    subtitle: 'One computer',
    description: 'Use this computer as the only ERP system for the shop.',
    footnote: 'Cloud data setup will be handled in Phase 3.',
  },
  {
    mode: 'HOST',
    icon: 'hdd-rack',
    title: 'Main / Host System',
    subtitle: 'Primary computer',
    description: 'Use this computer as the main local system for other PCs.',
    footnote: 'LAN hosting and cloud bootstrap will be handled in Phase 3.',
  },
  {
    mode: 'ADDITIONAL',
    icon: 'window-stack',
    title: 'Additional System',
    subtitle: 'Connect to main',
    description: 'Use this computer as an additional terminal connected to the Main system.',
    footnote: 'Host discovery, approval and initial transfer will be handled in Phase 3.',
  },
];
