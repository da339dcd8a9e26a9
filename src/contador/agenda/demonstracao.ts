/*
 * Builds the example agenda of one company around today's date: past obligations are marked as
 * done by the example accountant, except one left overdue on purpose.
 */
import { baseComPublicadas } from '@/data/base/fonte'
import { type Dia, mesAnterior } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { CONTADORA_DE_EXEMPLO, EMPRESA_DO_CONTADOR } from '../convidar/demonstracao/contadores'
import { AGENDA, obrigacoesDoMes } from './obrigacoes'

function gerar(hoje: Dia) {
  const { linhas } = baseComPublicadas([])
  // Goes from the oldest month to the newest, which is why `findLast` below picks the most recent
  // overdue EFD-Reinf.
  const todas = [3, 2, 1, 0, -1].flatMap(n =>
    obrigacoesDoMes(EMPRESA_DO_CONTADOR, mesAnterior(hoje.slice(0, 7), n), linhas),
  )
  const esquecida = todas.findLast(({ chave, vencimento }) => chave.includes('reinf') && vencimento < hoje)
  return todas.map(uma => {
    const situacaoEm = new Date(`${uma.meta}T15:00:00Z`)
    const feita = { situacao: 'feita', situacaoMotivo: null, situacaoPorUid: CONTADORA_DE_EXEMPLO.uid, situacaoEm }
    // When the condition is false, the spread adds nothing and the obligation stays "a_fazer", as
    // happens to `esquecida` and to those not yet due.
    return documento(AGENDA, { ...uma, situacao: 'a_fazer', ...(uma.vencimento < hoje && uma !== esquecida && feita) })
  })
}

export const parte: ParteDaDemonstracao = { gerar }
