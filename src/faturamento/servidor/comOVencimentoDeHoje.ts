import { type Dia, somarDias } from '@/data/calendario/dias'
import { type ContextoDoVencimento, vencimentoAoEmitir } from '../contratos/vencimentoDoContrato'
import { recebimentosDaFatura } from '../fatura/dinheiroDaFatura'
import { PRAZO_SEM_COMBINADO_DIAS } from '../medir/faturaDaMedicao'
import { retencoesParaVencerEm } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'

/** O prazo contado da emissão, ou do atesto, só ao emitir tem de onde partir; e com o dia muda o que o cliente retém. */
export function comOVencimentoDeHoje(fatura: Fatura, hoje: Dia, contexto: ContextoDoVencimento): Fatura {
  const vencimento = vencimentoAoEmitir(fatura, hoje, contexto)
  const dataVencimento = vencimento.dataVencimento || somarDias(hoje, PRAZO_SEM_COMBINADO_DIAS)
  const { retencoes } = fatura
  const outroDia = dataVencimento !== fatura.dataVencimento && !recebimentosDaFatura(fatura).length
  return {
    ...fatura,
    ...vencimento,
    dataVencimento,
    ...(retencoes && outroDia && { retencoes: retencoesParaVencerEm(retencoes, dataVencimento, hoje) }),
  }
}
