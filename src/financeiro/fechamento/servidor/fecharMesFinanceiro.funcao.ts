/*
 * Closes a month of the finances inside one transaction. It reads the current lock, refuses when
 * recusaDoFechamento objects, and then fills in the depreciation of the months in the window that
 * have none yet. Last it records who closed the month and moves the lock through mover.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Ativo } from '@/almoxarifado/tipos'
import { ehMes, mesAnterior, mesesEntre } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { depreciacaoDoMes } from '../../projecao/depreciacao'
import {
  FECHAMENTOS_DO_FINANCEIRO,
  type FechamentoFinanceiro,
  fechaOFinanceiro,
  MESES_DE_UMA_VEZ,
  recusaDoFechamento,
} from '../fechamentoDoMes'
import { lerTravaDoMes } from './travaDoMes'

export default funcao({
  entrada: z.object({ mes: z.string().refine(ehMes) }),
  quem: fechaOFinanceiro,
  executar: ({ mes }, { banco, ator }) =>
    banco.transacao(async t => {
      const { fechadoAte, registroDe, mover } = await lerTravaDoMes(t, ator)
      recusarSe(recusaDoFechamento(mes, fechadoAte, hoje()))
      const raiz = `orgs/${ator.orgId}`
      const [ativos, registros] = await Promise.all([
        t.buscar<Ativo>(`${raiz}/ativos`),
        t.buscar<FechamentoFinanceiro>(`${raiz}/${FECHAMENTOS_DO_FINANCEIRO}`),
      ])
      // A month that already holds depreciation keeps its figures even if the assets changed
      // since. Reopening erases them, so a reopened month is computed again here.
      const jaTem = new Set(registros.filter(({ depreciacao }) => depreciacao).map(({ id }) => id))
      // The window ends at mes and starts MESES_DE_UMA_VEZ - 1 months earlier: with a limit of 3,
      // closing 2024-05 would look at 2024-03 to 2024-05.
      for (const um of mesesEntre(mesAnterior(mes, MESES_DE_UMA_VEZ - 1), mes))
        if (!jaTem.has(um)) t.mesclar(registroDe(um), { depreciacao: depreciacaoDoMes(ativos, um) })
      t.mesclar(registroDe(mes), { concluidoPor: ator.nome || ator.email || 'alguém', concluidoEm: hoje() })
      return mover(mes)
    }),
})
