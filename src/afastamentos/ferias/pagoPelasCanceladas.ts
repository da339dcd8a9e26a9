import { paraMs } from '@/data/calendario/fuso'
import { CANCELADA } from '@/folha/ferias/periodos'
import type { Ferias } from '../tipos'

/**
 * As férias canceladas depois de pagas cujo lugar estas tomaram, se o dinheiro delas ainda não se contou noutras. Uma parte do
 * mesmo aquisitivo que já estava marcada não toma o lugar de nenhuma.
 */
export function pagoPelasCanceladas(ferias: Ferias, daPessoa: readonly Ferias[]): Ferias | null {
  if (ferias.status !== 'Programada') return null
  const doAquisitivo = daPessoa.filter(({ aquisitivoDe }) => aquisitivoDe === ferias.aquisitivoDe)
  const canceladaEm = ({ atualizadoEm }: Ferias) => paraMs(atualizadoEm) ?? 0
  const [cancelada] = doAquisitivo
    .filter(({ status, previaFoiPaga, previa }) => status === CANCELADA && previaFoiPaga && previa)
    .sort((a, b) => canceladaEm(b) - canceladaEm(a))
  if (!cancelada) return null
  const jaContada = doAquisitivo.some(
    ({ status, criadoEm }) => status === 'Paga' && (paraMs(criadoEm) ?? 0) > canceladaEm(cancelada),
  )
  const veioDepois = (paraMs(ferias.criadoEm) ?? Number.POSITIVE_INFINITY) > canceladaEm(cancelada)
  return veioDepois && !jaContada ? cancelada : null
}
