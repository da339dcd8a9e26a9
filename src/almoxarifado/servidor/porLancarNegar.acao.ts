/*
 * Marks a waiting document as denied, with who did it, when and why. The read, the checks, the
 * mark and the trail entry share one transaction, so of two people resolving the same document the
 * second is refused by lerPorLancar.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { permissaoDoMovimento } from '@/sessao/permissoes/acoes'
import { instanteDoNegocio } from '../saldos/instante'
import { acaoDoAlmoxarifado, exigirPermissao } from './acao'
import { conferirDestinoNoDia } from './destino'
import { lerPorLancar } from './porLancarNaMesa'

export default acaoDoAlmoxarifado({
  entrada: z.object({ id: umId, motivo: z.string().trim().max(500) }),
  executar({ id: chave, motivo }, contexto) {
    const { ator, banco } = contexto
    const caminho = `orgs/${ator.orgId}/almox_por_lancar/${chave}` as const
    return banco.transacao(async t => {
      const { documento, feitoEm } = await lerPorLancar(t, ator, caminho)
      // The permission needed depends on the movement type, so the document has to be read first.
      exigirPermissao(ator, permissaoDoMovimento(documento.tipo)!)
      if (documento.destino) await conferirDestinoNoDia(contexto, documento.destino, feitoEm.slice(0, 10))
      if (!motivo) throw recusa('Diga por que não aconteceu.')
      const negado = { uid: ator.uid, nome: ator.nome, em: instanteDoNegocio(new Date()), motivo }
      // The record is updated, not deleted: its key stays taken, and negado keeps it from being
      // posted later.
      t.atualizar(caminho, { negado })
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'almox_por_lancar',
        docId: chave,
        antes: { negado: null },
        depois: { negado },
      })
      return { id: chave }
    })
  },
})
