/*
 * Links one account the bank authorized to one account of the system. The link is written on both
 * sides, in the account and in the connection's list, so both change in the same transaction. All
 * the checks come before the first write.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { type ContaFinanceira, ehCaixa } from '../../contas/tipos'
import { lancaDespesas } from '../../direitos'
import { caminhoDaConexao, conexaoAoAlcance, VOLTA_AO_ARQUIVO } from './conexoes'

export default funcao({
  entrada: z.object({ conexaoId: umId, idNoProvedor: z.string().max(200), contaFinanceiraId: umId }),
  quem: lancaDespesas,
  executar: ({ conexaoId, idNoProvedor, contaFinanceiraId }, contexto) =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      const caminhoDaConta = (id: string) => `orgs/${ator.orgId}/contas_financeiras/${id}` as const
      const { conexao } = await conexaoAoAlcance(contexto, conexaoId, t)
      const noBanco = conexao.contas.find(uma => uma.idNoProvedor === idNoProvedor)
      if (!noBanco) throw recusa('O banco não autorizou esta conta.')
      // Repeating an existing link ends here, with no write and no trail entry.
      if (noBanco.contaFinanceiraId === contaFinanceiraId) return
      const conta = await t.ler<ContaFinanceira>(caminhoDaConta(contaFinanceiraId))
      if (!conta) throw recusa('Conta não encontrada — a tela vai atualizar.')
      // conexaoAoAlcance covered the companies of accounts already linked; the one about to be
      // linked needs its own check.
      await conferirLimites(contexto, { empresa: conta.empresaId })
      if (ehCaixa(conta)) throw recusa('Um caixa em dinheiro não tem extrato de banco.')
      // An account receives from one bank account at a time. This also refuses one linked to
      // another account of this same connection.
      if (conta.conexaoId) throw recusa(`${conta.apelido} já recebe o extrato de outra conta do banco.`)

      // The account that held this link before goes back to the file, or two would point to the
      // same bank account.
      if (noBanco.contaFinanceiraId) t.atualizar(caminhoDaConta(noBanco.contaFinanceiraId), VOLTA_AO_ARQUIVO)
      const ligacao = { origemDados: 'api', conexaoId, contaNoProvedor: idNoProvedor }
      t.atualizar(caminhoDaConta(conta.id), ligacao)
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'contas_financeiras',
        docId: conta.id,
        antes: conta,
        depois: { ...conta, ...ligacao },
      })
      // noBanco came from this same list, so comparing by identity replaces exactly that entry.
      t.atualizar(caminhoDaConexao(ator.orgId, conexaoId), {
        contas: conexao.contas.map(uma => (uma === noBanco ? { idNoProvedor, contaFinanceiraId } : uma)),
      })
    }),
})
