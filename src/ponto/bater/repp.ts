import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { temServidor } from '@/data/offline/useTemServidor'
import { comPrazo } from '@/data/rosto/comPrazo'
import type { Ponto } from '../tipos'
import { hashDaBatida, textoDoHash } from './hashDaBatida'

const maiorNsr = (batidas: readonly Pick<Ponto, 'nsr'>[]): number =>
  Math.max(0, ...batidas.map(({ nsr }) => (Number.isFinite(nsr) ? nsr! : 0)))

export const ultimasDoAparelho = (dispositivoId: string, quantas: number) => [
  onde('dispositivoId', '==', dispositivoId),
  ordenarPor('nsr', 'desc'),
  limitar(quantas),
]

/** Falha se o aparelho não guarda o contador: esquecido, ele repetiria números. */
function proximoNsr(dispositivoId: string | null | undefined, piso = 0): number {
  const chave = `repp:nsr:${dispositivoId || 'local'}`
  const guardado = Number(localStorage.getItem(chave))
  const nsr = Math.max(Number.isSafeInteger(guardado) ? guardado : 0, piso) + 1
  localStorage.setItem(chave, String(nsr))
  return nsr
}

/** Zero também quando o servidor não responde a tempo: a batida não espera pela rede. */
async function maiorNsrNoServidor(dispositivoId: string | null | undefined, limiteMs = 4_000): Promise<number> {
  if (!dispositivoId || !temServidor()) return 0
  const ultima = lerUmaVez('pontos', ...ultimasDoAparelho(dispositivoId, 1))
  return comPrazo(ultima, limiteMs, 'O servidor demorou.').then(maiorNsr, () => 0)
}

/** A batida com o próximo número do seu aparelho e o hash que o prende a ela. `vistas`: as que a tela já tem. */
export async function numerarBatida<B extends Omit<Ponto, 'id'>>(batida: B, vistas: readonly Ponto[]) {
  const { dispositivoId } = batida
  const visto = maiorNsr(vistas.filter(vista => vista.dispositivoId === dispositivoId))
  const nsr = proximoNsr(dispositivoId, Math.max(visto, await maiorNsrNoServidor(dispositivoId)))
  return { ...batida, nsr, hash: await hashDaBatida(textoDoHash({ ...batida, nsr })) }
}
