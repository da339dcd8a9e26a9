/*
 * Ends a bank connection: revokes the authorization, returns its accounts to the OFX file and
 * deletes the connection record. The revocation is an outside call and stays out of the
 * transaction; the database changes and the trail entry go together inside it. Synchronised
 * transactions are not touched.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { lancaDespesas } from '../../direitos'
import { caminhoDaConexao, conexaoAoAlcance, exigirAgregador, VOLTA_AO_ARQUIVO } from './conexoes'

export default funcao({
  entrada: z.object({ conexaoId: umId }),
  quem: lancaDespesas,
  async executar({ conexaoId }, contexto) {
    const { ator, banco } = contexto
    const { conexao } = await conexaoAoAlcance(contexto, conexaoId)
    // Primeiro no banco: se lá falhar, a ligação continua à vista para tentar de novo.
    await exigirAgregador(ator.orgId).revogar(conexao.itemId)
    await banco.transacao(async t => {
      // Read again inside the transaction, so an account linked while the bank was answering is
      // released too.
      const { contas } = await conexaoAoAlcance(contexto, conexaoId, t)
      for (const { id } of contas) t.atualizar(`orgs/${ator.orgId}/contas_financeiras/${id}`, VOLTA_AO_ARQUIVO)
      t.apagar(caminhoDaConexao(ator.orgId, conexaoId))
      anotarNaTrilha(t, ator, {
        acao: 'exclusao',
        colecao: 'bancos_conexoes',
        docId: conexaoId,
        antes: conexao.instituicao,
        depois: null,
      })
    })
  },
})
