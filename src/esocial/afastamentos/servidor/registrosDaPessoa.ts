/*
 * Gathers from the mesa the records from which one person's absences are worked out, each query
 * filtered by the id of the ficha.
 */
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { EscalaZerada } from '@/escalas/tipos'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import type { RegistrosDaPessoa } from '../afastamentosDaPessoa'

export async function registrosDaPessoa(
  mesa: MesaDoEsocial,
  ficha: Funcionario,
  empresaId: string,
): Promise<RegistrosDaPessoa> {
  const dela = <T>(colecao: string) => mesa.buscar<T>(colecao, ['funcionarioId', '==', ficha.id])
  const detalhes = mapaPorId(await dela<DetalheDaOcorrencia>('ocorrencias_detalhe'))
  // Each occurrence is spread after its detail, so its own fields win over equal names; without a
  // detail it goes in alone.
  return {
    ficha,
    empresaId,
    daPessoa: (await dela<Ocorrencia>('ocorrencias')).map(dia => ({ ...detalhes.get(dia.id), ...dia })),
    inss: await dela<EscalaZerada>('escalas_zeradas'),
    ferias: await dela<Ferias>('ferias'),
  }
}
