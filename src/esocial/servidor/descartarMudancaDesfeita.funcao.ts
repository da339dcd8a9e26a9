/*
 * Drops the S-2206 drafts of one employee for one start day and answers with how many went. The
 * caller must pass both access checks, and the employee's record is read before the mesa opens;
 * its result goes unused, so that read matters just for what it may throw. The discarding and its
 * notes then run in one naMesa callback.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { lerFicha } from '@/cadastro/servidor/fichas'
import { ehDiaIso } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { descartarS2206DoDia } from '../admissao/servidor/mudancaDesfeita'
import { naMesa } from '../eventos/servidor/mesa'
import { nomeDoEvento } from '../eventos/servidor/pedidoSobreEvento'

/** A mudança de contrato foi desfeita na ficha: o rascunho do S-2206 daquele dia não tem mais o que contar. */
export default funcao({
  entrada: z.object({ funcionarioId: umId, aPartirDe: z.string().refine(ehDiaIso) }),
  quem: ator => leColecaoInteira('funcionarios', ator) && atorPode(ator, 'editar'),
  async executar({ funcionarioId, aPartirDe }, contexto): Promise<{ descartados: number }> {
    await lerFicha(contexto, funcionarioId)
    return naMesa(contexto, async mesa => {
      const descartados = await descartarS2206DoDia(mesa, funcionarioId, aPartirDe)
      // An event without empresaId is still discarded and counted, but leaves no note, because
      // notes are filed under a company.
      for (const evento of descartados)
        if (evento.empresaId) mesa.anotar('descartar', evento.empresaId, `${nomeDoEvento(evento)}: mudança desfeita`)
      return { descartados: descartados.length }
    })
  },
})
