import { enderecoNoSite, enderecoParaAPagina } from '@/data/texto/site'
import { lerOrgIdAtual } from '@/sessao/ambiente'

/** O que se publica junto com cada leva de aplicativos. */
export interface ManifestoDosApps {
  versionName: string
  versionCode: number
  geradoEm?: string
  apks?: Readonly<Record<string, { bytes?: number }>>
}

type ComPacotes = Pick<ManifestoDosApps, 'apks'> | null

export const enderecoDoManifestoDosApps = (): string => enderecoParaAPagina('/app/versao.json')

/** Os dois aplicativos que um ambiente pode ter com a marca dele; os outros são os mesmos para todos. */
const PROPRIOS: Readonly<Record<string, { daConstrucao: string | undefined; fim: string }>> = {
  'tarvo-relogio.apk': { daConstrucao: import.meta.env.VITE_APK_RELOGIO, fim: 'ponto' },
  'tarvo-campo.apk': { daConstrucao: import.meta.env.VITE_APK_CAMPO, fim: 'campo' },
}

export function nomeDoApkNoManifesto(pacote: string, manifesto?: ComPacotes): string {
  const proprio = Object.hasOwn(PROPRIOS, pacote) ? PROPRIOS[pacote] : undefined
  if (!proprio) return pacote
  if (proprio.daConstrucao?.endsWith('.apk')) return proprio.daConstrucao
  const doAmbiente = `${lerOrgIdAtual()}-${proprio.fim}.apk`
  return manifesto?.apks?.[doAmbiente] ? doAmbiente : pacote
}

/** De onde se baixa o aplicativo; o tempo no fim evita um pacote velho guardado no caminho. */
export const linkDoApk = (pacote: string, manifesto?: ComPacotes): string =>
  enderecoNoSite(`/app/${nomeDoApkNoManifesto(pacote, manifesto)}?v=${Date.now()}`)
