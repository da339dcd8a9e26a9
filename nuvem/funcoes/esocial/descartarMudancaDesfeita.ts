/*
 * Marks one employee's S-2206 drafts for a given day as 'descartado' and returns how many there
 * were. The ficha is read first, then the events are fetched by employee, narrowed in memory and
 * updated in one batch.
 */
import { z } from 'zod'
import { ehDiaIso } from '../../../src/data/calendario/dias'
import type { EventoEsocial } from '../../../src/esocial/tipos'
import { atorPode } from '../../../src/shell/permissoes/ator'
import { leColecaoInteira } from '../../../src/shell/permissoes/dados'
import { funcao } from '../../servidor/funcoes/funcao'
import { lerFicha } from '../cadastro/apoio/fichas'

/** A mudança de contrato foi desfeita na ficha: o rascunho do S-2206 daquele dia não tem mais o que contar. */
export default funcao({
  entrada: z.object({ funcionarioId: z.string().min(1).max(80), aPartirDe: z.string().refine(ehDiaIso) }),
  quem: ator => leColecaoInteira('funcionarios', ator) && atorPode(ator, 'editar'),
  async executar({ funcionarioId, aPartirDe }, contexto): Promise<{ descartados: number }> {
    const { ator, banco } = contexto
    await lerFicha(contexto, funcionarioId)
    const colecao = `orgs/${ator.orgId}/esocial_eventos`
    const eventos = await banco.buscar<EventoEsocial>(colecao, {
      filtros: [['referencia.funcionarioId', '==', funcionarioId]],
    })
    // Only drafts qualify, so events in another state stay untouched and a repeated call finds
    // none and returns 0. An event without entrada never matches, since undefined is not equal to
    // the day.
    const rascunhos = eventos.filter(
      ({ codigo, situacao, entrada }) =>
        codigo === 'S-2206' && situacao === 'rascunho' && entrada?.dtAlteracao === aPartirDe,
    )
    const lote = banco.lote()
    for (const { id } of rascunhos) lote.atualizar(`${colecao}/${id}`, { situacao: 'descartado' })
    await banco.escrever(lote)
    return { descartados: rascunhos.length }
  },
})
