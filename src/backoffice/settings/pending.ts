import { drawPlaceholder } from '../../shell/placeholder-screen';

export async function renderPaymentMethods(_force = false): Promise<unknown> {
  return drawPlaceholder('Payments');
}

export async function renderSettings(_force = false): Promise<unknown> {
  return drawPlaceholder('Settings');
}

/** Opens one view within the settings. */
export async function renderSettingsView(
  _view: string,
  _data: { company: unknown; tables: unknown[]; tableGroups: unknown[] },
): Promise<unknown> {
  return drawPlaceholder('Settings');
}

export async function renderStoreQrCode(_force = false): Promise<unknown> {
  return drawPlaceholder('QR-Code');
}

export async function renderTeam(_force = false): Promise<unknown> {
  return drawPlaceholder('Team & stores');
}
