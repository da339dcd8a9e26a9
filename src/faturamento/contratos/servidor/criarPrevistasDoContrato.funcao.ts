/*
 * Creates the forecast invoices of a contract for the pending months a user picks. Reading the
 * contract, checking access, working out what is pending and writing all happen in one
 * transaction, so two equal requests cannot both create the same month. The answer counts the
 * months created and those that already had an invoice.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { criarComData } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { cuidaDoFaturamento } from '../../direitos'
import { lerContextoDoFaturamento } from '../../emitir/servidor/contextoDoFaturamento'
import { faturasVivasDoContratoNoMes } from '../../fechamento/travaFaturamento'
import { alcancaOContrato } from '../alcancaOContrato'
import { MESES_PARA_TRAS, mesesPendentes } from '../mesesPendentes'
import { lerContratoNaMesa } from './contratoNaMesa'
import { lerOQueANotaRetem } from './oQueANotaRetem'

export default funcao({
  entrada: z.object({
    contratoId: umId,
    competencias: z
      .array(z.string().refine(ehMes))
      .min(1)
      .max(MESES_PARA_TRAS + 1),
  }),
  quem: ator => cuidaDoFaturamento(ator) && atorPode(ator, 'inserir'),
  async executar({ contratoId, competencias }, { banco, ator }) {
    const raiz = `orgs/${ator.orgId}`
    const contexto = await lerContextoDoFaturamento(banco, ator.orgId)
    const observacao = `Gerada pelo contrato (meses pendentes), por ${ator.nome || ator.email || 'financeiro'}.`
    // Repeats go first, so the counts are of distinct months.
    const meses = [...new Set(competencias)]
    return banco.transacao(async t => {
      const mesa = await lerContratoNaMesa(t, raiz, contratoId, meses)
      if (!mesa) throw recusa('O contrato não existe mais — recarregue a lista.')
      // Access is checked month by month, because a contract may have belonged to another company
      // or client in some of them. One month out of reach refuses the whole request.
      if (!meses.every(mes => alcancaOContrato(ator, mesa.contrato, mes)))
        throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança este contrato.')
      const { reter } = await lerOQueANotaRetem(t, raiz, mesa, contexto)
      const pendentes = mesesPendentes({ ...mesa, reter }, contexto.fonte)
      const novos = meses.filter(mes => !faturasVivasDoContratoNoMes(mesa.faturas, contratoId, mes).length)
      for (const mes of novos) {
        const { prevista, impedimento } = pendentes.find(({ competencia }) => competencia === mes) ?? {}
        // Throwing inside the transaction also discards the months already created in this loop:
        // it is all or nothing.
        if (!prevista) throw recusa(`${mesBr(mes)} não pode ser faturado: ${impedimento ?? 'não é um mês pendente'}.`)
        criarComData({ t, raiz, ator }, 'faturas', { ...prevista, observacao })
      }
      return { criadas: novos.length, existentes: meses.length - novos.length }
    })
  },
})
