/*
 * Resolves a pending line that has no invoice or expense behind it: it is ignored with a reason,
 * or recorded as a transfer between two accounts. Both operations run inside `executarNaLinha` and
 * return a `feito` with no titles. For a transfer, the code looks for a record to link to, lets
 * `transferenciaDaLinha` decide what to change or create, and then writes that result.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { z } from 'zod'
import { somarDias } from '@/data/calendario/dias'
import { gravarComData } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { type ContaFinanceira, ehCaixa, type Transferencia } from '../../../contas/tipos'
import { transferenciaDaLinha } from '../../../contas/transferenciaDaLinha'
import { transferenciaJaLancada } from '../../linhas/transferenciaJaLancada'
import { motivoValido } from '../linha'
import { RecusaDaConciliacao, recusarSe } from '../recusa'
import { JANELA_DE_DIAS } from '../titulo'
import { executarNaLinha, type LinhaNaMesa, lembrarNaConta, naLinha } from './executarNaLinha'
import type { MesaDaConciliacao } from './mesa'
import { operacao } from './operacao'

export const ignorar = operacao(naLinha.extend({ motivo: z.string().max(2_000) }), (pedido, mesa) =>
  executarNaLinha(mesa, pedido.linha, 'pendente', async naMesa => {
    // The schema only limits the length; `motivoValido` decides whether the text counts as a
    // reason.
    const motivo = motivoValido(pedido.motivo)
    recusarSe(!motivo && 'Diga o motivo de ignorar esta linha.')
    lembrarNaConta(naMesa, motivo)
    return { feito: { acao: 'ignorada', titulos: [], motivo } }
  }),
)

/**
 * `antes` is null for a new transfer; for a linked one it is the record as read in this
 * transaction.
 */
export const gravarTransferencia = (
  mesa: MesaDaConciliacao,
  antes: Transferencia | null,
  depois: Transferencia,
): void => gravarComData(mesa, 'transferencias', antes, depois)

/** Duas pessoas, cada uma no extrato de uma das contas, registram o mesmo dinheiro: a página da segunda ainda não o viu. */
async function transferenciaQueEspera({ t, raiz, linha, dp }: LinhaNaMesa, contaId: string, outraContaId: string) {
  // The window includes both ends: if it were 3 days, a line of day 10 would look from day 7 to
  // day 13.
  const registradas = await t.buscar<Transferencia>(`${raiz}/transferencias`, {
    filtros: [
      ['em', '>=', somarDias(linha.data, -JANELA_DE_DIAS)],
      ['em', '<=', somarDias(linha.data, JANELA_DE_DIAS)],
    ],
  })
  const achada = transferenciaJaLancada(linha, contaId, outraContaId, registradas, dp)
  return achada && { id: achada.registro.id, ponta: achada.ponta }
}

export const transferir = operacao(
  naLinha.extend({
    outraContaId: umId,
    ligarEm: z.object({ id: umId, ponta: z.enum(['de', 'para']) }).nullish(),
    confirmouEntreEmpresas: z.boolean().default(false),
  }),
  ({ linha: alvo, outraContaId, ligarEm: escolhida, confirmouEntreEmpresas }, mesa) =>
    executarNaLinha(mesa, alvo, 'pendente', async naMesa => {
      const { t, raiz, contexto, ato, conta, linha, dp } = naMesa
      if (!conta) throw new RecusaDaConciliacao('Diga de qual conta é este extrato antes.')
      const outraConta = await t.ler<ContaFinanceira>(`${raiz}/contas_financeiras/${outraContaId}`)
      if (!outraConta) throw new RecusaDaConciliacao('A outra conta não existe mais — confira em Contas & Saldos.')
      // The transfer also touches the other account, so the person's limits must cover that
      // account's company too.
      await conferirLimites(contexto, { empresa: outraConta.empresaId })
      // A link chosen on the page wins; the search runs only when none came.
      const ligarEm = escolhida ?? (await transferenciaQueEspera(naMesa, conta.id, outraContaId))
      // Has to come after the search: a cash box is accepted when a record to link to was found,
      // and refused only when a new one would be needed.
      if (ehCaixa(outraConta) && !ligarEm)
        recusarSe('Lance antes a sangria ou o suprimento no próprio caixa: depois, esta linha se liga a ele.')
      // Read again here, so that the patch below is laid over the current record and not over what
      // the page had.
      const registroLigado = ligarEm ? await t.ler<Transferencia>(`${raiz}/transferencias/${ligarEm.id}`) : null
      const { escritas, criar, id, criada, ponta, motivo } = transferenciaDaLinha({
        contaId: conta.id,
        contaApelido: conta.apelido || 'esta conta',
        contaEmpresaId: conta.empresaId,
        transacao: linha,
        outraConta,
        ligarEm,
        registroLigado,
        confirmouEntreEmpresas,
        politica: dp.transferenciaEntreEmpresas,
        fechadoAte: dp.fechadoAte,
        ator: contexto.ator,
        em: ato.em,
        novoId,
      })
      // The non-null mark relies on there being changes only when a record was linked; with no
      // link, the new transfer comes through `criar`.
      for (const { patch } of escritas) gravarTransferencia(mesa, registroLigado, { ...registroLigado!, ...patch })
      for (const { dados } of criar) gravarTransferencia(mesa, null, { id, ...dados })
      lembrarNaConta(naMesa, motivo)
      const transferencia = { id, criada, ponta, outraContaId, outraContaApelido: outraConta.apelido }
      return { feito: { acao: 'transferencia', titulos: [], motivo, transferencia } }
    }),
)
