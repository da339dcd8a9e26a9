import { CANCELADA } from '@/cadastro/prazos/periodosDasFerias'
import { paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import type { Ferias } from '../tipos'

interface PagoPelasCanceladas {
  canceladas: Ferias
  pagoCentavos: number
  /** O que ainda não se contou nas que se pagaram depois, no lugar delas. */
  restaCentavos: number
}

const canceladaEm = ({ atualizadoEm }: Ferias) => paraMs(atualizadoEm) ?? 0

function pagoNoAquisitivo(doAquisitivo: readonly Ferias[]): PagoPelasCanceladas | null {
  const [canceladas] = doAquisitivo
    .filter(({ status, previaFoiPaga, previa }) => status === CANCELADA && previaFoiPaga && previa)
    .sort((a, b) => canceladaEm(b) - canceladaEm(a))
  if (!canceladas?.previa) return null
  const depois = doAquisitivo.filter(
    ({ status, criadoEm }) => status === 'Paga' && (paraMs(criadoEm) ?? 0) > canceladaEm(canceladas),
  )
  const pagoCentavos = canceladas.previa.liquidoCentavos
  const restaCentavos = pagoCentavos - somaDe(depois, ({ valores }) => valores?.liquidoCentavos ?? 0)
  return restaCentavos > 0 ? { canceladas, pagoCentavos, restaCentavos } : null
}

/** O dinheiro das férias canceladas depois de pagas que ainda não serviu a outras: se ficou com a pessoa, ninguém o sabe aqui. */
export const restosDasCanceladas = (daPessoa: readonly Ferias[]): PagoPelasCanceladas[] =>
  [...agruparPor(daPessoa, ({ aquisitivoDe }) => aquisitivoDe).values()].flatMap(
    doAquisitivo => pagoNoAquisitivo(doAquisitivo) ?? [],
  )

/** O que delas resta para estas, que tomaram o seu lugar. Uma parte do mesmo aquisitivo que já estava marcada não toma o de nenhuma. */
export function pagoPelasCanceladas(ferias: Ferias, daPessoa: readonly Ferias[]): PagoPelasCanceladas | null {
  if (ferias.status !== 'Programada') return null
  const pago = pagoNoAquisitivo(daPessoa.filter(({ aquisitivoDe }) => aquisitivoDe === ferias.aquisitivoDe))
  // A que ainda espera a rede acaba de se lançar.
  const lancadaEm = paraMs(ferias.criadoEm) ?? Number.POSITIVE_INFINITY
  return pago && lancadaEm > canceladaEm(pago.canceladas) ? pago : null
}
