/*
 * Answers, for the accounts a person ticked, which key changes have to be confirmed before the
 * bank file is generated. It picks the accounts through escolherContas, as the generator does, so
 * those that would stay out raise no question; the confirmed ids go to the generator as
 * chavesConferidas.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { DESPESAS_POR_CHAMADA } from '@/data/lancamentos/despesa'
import { umId } from '@/data/servidor/umId'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { lancaDespesas } from '../../direitos'
import { escolherContas } from './escolherContas'
import { trocasPorConferir } from './trocasPorConferir'

/** O que quem gera o arquivo tem de conferir antes, das contas que entram nele. */
export default funcao({
  entrada: z.object({ ids: z.array(umId).min(1).max(DESPESAS_POR_CHAMADA) }),
  quem: ator => lancaDespesas(ator) && leColecaoInteira('contas_financeiras', ator),
  executar: ({ ids }, contexto) =>
    contexto.banco.transacao(async t => {
      const { entram } = await escolherContas(t, contexto, ids)
      return trocasPorConferir(t, contexto.ator.orgId, entram)
    }),
})
