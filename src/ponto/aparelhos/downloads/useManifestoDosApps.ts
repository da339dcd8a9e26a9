/*
 * Ties the shared manifest reader to the address and type of the apps manifest.
 */
import { useManifesto } from '@/data/leituras/useManifesto'
import { enderecoDoManifestoDosApps, type ManifestoDosApps } from '@/shell/linkDoApk'

export const useManifestoDosApps = () => useManifesto<ManifestoDosApps>(enderecoDoManifestoDosApps())
