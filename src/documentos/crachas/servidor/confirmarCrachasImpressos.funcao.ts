/*
 * Revokes the badges that a printed batch replaces. Inside one transaction it loads the batch,
 * then every badge and personnel record of the same people, lets substituidosPor choose the
 * replaced ones and marks those with a time and a user.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'
import { emiteCrachas } from '../direitos'
import type { CrachaEmitido } from '../tipos'
import { COLECAO, caminhoDoCracha, substituidosPor } from './crachaNaMesa'

/**
 * A impressão deu certo: os crachás que as mesmas pessoas tinham antes dela deixam de valer. Repetida mais tarde, não
 * toca nos que vieram depois.
 */
export default funcao({
  entrada: z.object({ loteId: z.string().regex(/^[0-9a-f]{20}$/) }),
  quem: emiteCrachas,
  executar: ({ loteId }, { banco, ator }) =>
    banco.transacao(async t => {
      const colecao = `orgs/${ator.orgId}/${COLECAO}`
      const doLote = await t.buscar<CrachaEmitido>(colecao, { filtros: [['loteId', '==', loteId]] })
      // Registration gives a whole batch one empresaId, so checking the first badge covers them
      // all.
      if (!doLote.length || !alcancaEmpresa(ator, doLote[0]!.empresaId))
        throw recusa('Esta impressão não foi encontrada. Imprima os crachás de novo.')
      const pessoas = doLote.map(({ funcionarioId }) => funcionarioId)
      const delas = await t.buscar<CrachaEmitido>(colecao, { filtros: [['funcionarioId', 'in', pessoas]] })
      const fichas = await t.buscar<Funcionario>(`orgs/${ator.orgId}/funcionarios`, {
        filtros: [['$id', 'in', pessoas]],
      })
      // For a batch registered at 10:00, a 09:00 badge of the same company goes, while one from
      // 10:00 or later stays. Badges already revoked are skipped, so repeating the call returns 0.
      const antigos = substituidosPor(doLote, delas, fichas, hoje())
      const revogado = { revogadoEm: agoraEmISO(), revogadoPor: ator.uid }
      for (const { id } of antigos) t.atualizar(caminhoDoCracha(ator.orgId, id), revogado)
      return { revogados: antigos.length }
    }),
})
