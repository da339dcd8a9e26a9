import type { Banco } from '@nuvem/servidor/banco'
import type { Periodo } from '@/data/calendario/dias'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import { lerAlemDasBatidas, lerRegistrosCom, type RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { abrirDiarias, buscaDasDiarias, type DiariasPorPessoa } from '../diariasReunidas'
import { buscasDasFolhasPagas, type FolhasPagas } from '../folhasPagas'
import { lerBatidasPorAbrir } from './batidasPorAbrir'

/** Os mesmos registros que a página acompanha, de uma pessoa; sem os limites de quem pediu. */
export const lerRegistrosDoPonto = (
  banco: Banco,
  ambiente: string,
  periodo: Periodo,
  funcionarioId: string,
): Promise<RegistrosDoPonto> => lerRegistrosCom(leitorDoAmbiente(banco, ambiente), periodo, funcionarioId)

/** As diárias de uma pessoa que tocam o período. */
export const lerDiarias = async (
  banco: Banco,
  ambiente: string,
  periodo: Periodo,
  funcionarioId: string,
): Promise<DiariasPorPessoa> => {
  const ler = leitorDoAmbiente(banco, ambiente)
  return abrirDiarias(await ler('diarias_do_mes', ...buscaDasDiarias(periodo, funcionarioId).filtros))
}

/** As folhas já pagas que tocam o período, com as horas extras lançadas para a pessoa. */
export async function lerFolhasPagas(
  banco: Banco,
  ambiente: string,
  periodo: Periodo,
  funcionarioId: string,
): Promise<FolhasPagas> {
  const ler = leitorDoAmbiente(banco, ambiente)
  const [dosMeses, dasExtras] = buscasDasFolhasPagas(periodo, funcionarioId)
  const [meses, extras] = await Promise.all([
    ler(dosMeses.colecao, ...dosMeses.filtros),
    ler(dasExtras.colecao, ...dasExtras.filtros),
  ])
  return { meses, extras }
}

/** Os de todos, com as batidas por abrir. */
export async function lerPontoDeTodos(banco: Banco, ambiente: string, periodo: Periodo): Promise<RegistrosDoPonto> {
  const outros = await lerAlemDasBatidas(leitorDoAmbiente(banco, ambiente), periodo)
  return { pontos: await lerBatidasPorAbrir(banco, ambiente, periodo), ...outros }
}
