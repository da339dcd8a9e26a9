/*
 * Records an authorization just given at the bank, or renewed, and hands back the bank's accounts
 * for linking. The aggregator is asked about the item first, and the item must belong to the
 * caller's environment. The database work then runs in one transaction, keeping links that still
 * hold.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { sha256Hex } from '@/data/texto/sha256'
import { lancaDespesas } from '../../direitos'
import type { ConexaoBancaria, LigacaoPendente } from '../tipos'
import { caminhoDaConexao, conexaoAoAlcance, exigirAgregador, VOLTA_AO_ARQUIVO } from './conexoes'

export default funcao({
  entrada: z.object({ itemId: z.string().min(1).max(200) }),
  quem: lancaDespesas,
  async executar({ itemId }, contexto): Promise<LigacaoPendente> {
    const { ator, banco } = contexto
    const item = await exigirAgregador(ator.orgId).item(itemId)
    // An item the aggregator does not know comes back null and is refused here as well.
    if (item?.dono !== ator.orgId) throw recusa('Esta autorização não foi aberta por este ambiente.')
    const { instituicao, status, statusDetalhe = null, consentimentoExpiraEm = null } = item
    // The id derives from itemId, so renewing the same authorization lands on the same record
    // instead of creating a second one.
    const conexaoId = (await sha256Hex(itemId)).slice(0, 20)
    const caminho = caminhoDaConexao(ator.orgId, conexaoId)

    await banco.transacao(async t => {
      const antes = await t.ler<ConexaoBancaria>(caminho)
      // The reach check refuses a connection that does not exist, so it runs just for one already
      // recorded.
      const ligadas = antes ? (await conexaoAoAlcance(contexto, conexaoId, t)).contas : []
      const contas = item.contas.map(({ idNoProvedor }) => ({
        idNoProvedor,
        contaFinanceiraId: ligadas.find(conta => conta.contaNoProvedor === idNoProvedor)?.id ?? '',
      }))
      // A autorização nova pode ter deixado contas de fora.
      for (const { id } of ligadas)
        if (!contas.some(({ contaFinanceiraId }) => contaFinanceiraId === id))
          t.atualizar(`orgs/${ator.orgId}/contas_financeiras/${id}`, VOLTA_AO_ARQUIVO)
      // ultimaSincronizacaoEm is left out of the merge, so a renewal does not restart the search
      // history.
      t.mesclar(caminho, {
        itemId,
        instituicao,
        status,
        statusDetalhe,
        consentimentoExpiraEm,
        contas,
        ultimoErro: null,
      })
      if (!antes)
        anotarNaTrilha(t, ator, {
          acao: 'criacao',
          colecao: 'bancos_conexoes',
          docId: conexaoId,
          antes: null,
          depois: instituicao,
        })
    })
    return { conexaoId, instituicao, contas: item.contas }
  },
})
