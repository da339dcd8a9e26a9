import { type Dia, diasEntre } from '@/data/calendario/dias'
import { type CalendarioDeDiasUteis, diasUteisEntre } from '@/data/calendario/diasUteis'
import type { Transferencia } from '../../contas/tipos'

const JANELA_EM_DIAS_UTEIS = 3

/** O banco pode levar uns dias a mostrar nas duas contas o mesmo dinheiro. */
export function podemSerAMesma(um: Dia, outro: Dia, calendario: CalendarioDeDiasUteis = {}): boolean {
  const dosBancos = { ...calendario, bancario: true }
  return diasUteisEntre(um, outro, dosBancos) + diasUteisEntre(outro, um, dosBancos) <= JANELA_EM_DIAS_UTEIS
}

/** A transferência que a outra conta já registrou e que ainda espera a linha deste lado. */
export function transferenciaJaLancada(
  { data, valorCentavos }: { data: Dia; valorCentavos: number },
  contaId: string,
  outraContaId: string,
  transferencias: readonly Transferencia[],
  calendario: CalendarioDeDiasUteis = {},
): { registro: Transferencia; ponta: 'de' | 'para' } | null {
  const saiu = valorCentavos < 0
  const [de, para] = saiu ? [contaId, outraContaId] : [outraContaId, contaId]
  const distancia = ({ em }: Transferencia) => Math.abs(diasEntre(em, data) ?? Infinity)
  const [registro] = transferencias
    .filter(uma => !uma.canceladaEm && uma.deContaId === de && uma.paraContaId === para)
    .filter(uma => uma.valorCentavos === Math.abs(valorCentavos) && podemSerAMesma(uma.em, data, calendario))
    .filter(uma => !(saiu ? uma.conciliacaoDe : uma.conciliacaoPara))
    .sort((a, b) => distancia(a) - distancia(b))
  return registro ? { registro, ponta: saiu ? 'de' : 'para' } : null
}
