/*
 * Gives the demonstration a history of offsets by patching invoices that the billing part
 * generated, using the same patch functions as the rest of the module.
 */
import { somarDias, somarMeses } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Fatura } from '../tipos'
import { creditosDeRetencao } from './creditosDeRetencao'
import { patchDaCompensacao, patchDaCompensacaoDesfeita } from './marcaDeCompensado'

const DESFEITA = { por: 'Financeiro', motivo: 'A DCTFWeb foi retificada e o crédito não chegou a ser usado.' }

/** O INSS recolhido há mais de um mês já foi compensado; a última compensação foi desfeita. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['faturamento'],
  gerar(hoje, acervo) {
    const faturas = acervo<Fatura>('faturas')
    const porId = mapaPorId(faturas)
    const limite = somarMeses(hoje, -1)
    // Credits come oldest first, so the last of these is the most recent, and it gets the undo
    // instead of the offset. Being over a month old, the others can be offset five days after
    // birth without landing in the future.
    const antigos = creditosDeRetencao(faturas, hoje).filter(um => um.estado === 'disponivel' && um.retidoEm! < limite)
    return antigos.map(({ faturaId: id, retidoEm }, i) => {
      const patch =
        i < antigos.length - 1
          ? patchDaCompensacao(porId.get(id)!, somarDias(retidoEm!, 5))
          : patchDaCompensacaoDesfeita(porId.get(id)!, { hojeISO: somarDias(hoje, -3), ...DESFEITA })
      return documento('faturas', { id, ...patch })
    })
  },
}
