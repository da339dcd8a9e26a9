import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { lerFicha } from '@/cadastro/servidor/fichas'
import { ehDiaIso } from '@/data/calendario/dias'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { EventoEsocial } from '../tipos'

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
