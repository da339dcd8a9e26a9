import { enderecoNoSite } from '@/data/texto/site'
import { lerOrgIdAtual } from '@/sessao/ambiente'

/** Os dois aplicativos que um ambiente pode ter com a marca dele; os outros são os mesmos para todos. */
const PROPRIOS: Readonly<Record<string, { daConstrucao: string | undefined; fim: string }>> = {
  'tarvo-relogio.apk': { daConstrucao: import.meta.env.VITE_APK_RELOGIO, fim: 'ponto' },
  'tarvo-campo.apk': { daConstrucao: import.meta.env.VITE_APK_CAMPO, fim: 'campo' },
}

function nomeDoPacote(pacote: string, apks: readonly string[]): string {
  const proprio = Object.hasOwn(PROPRIOS, pacote) ? PROPRIOS[pacote] : undefined
  if (!proprio) return pacote
  if (proprio.daConstrucao?.endsWith('.apk')) return proprio.daConstrucao
  const doAmbiente = `${lerOrgIdAtual()}-${proprio.fim}.apk`
  return apks.includes(doAmbiente) ? doAmbiente : pacote
}

/** De onde se baixa o aplicativo; o tempo no fim evita um pacote velho guardado no caminho. */
export const linkDoApk = (pacote: string, { apks = [] }: { apks?: readonly string[] } = {}): string =>
  enderecoNoSite(`/app/${nomeDoPacote(pacote, apks)}?v=${Date.now()}`)
