import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import type { Periodo } from '@/data/calendario/dias'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import { lerAlemDasBatidas, lerRegistrosCom, type RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { abrirDiarias, buscaDasDiarias, type DiariasPorPessoa, type DiariasReunidas } from '../diariasReunidas'
import { buscasDasFolhasPagas, type ExtrasPagas, type FolhasPagas, type MesPago } from '../folhasPagas'
import { lerBatidasPorAbrir } from './batidasPorAbrir'

const buscarEm =
  (banco: Banco, ambiente: string) =>
  async <T>({ colecao, filtros }: Busca) => {
    const achados: T[] = []
    for await (const pagina of banco.paginas<T>(caminhoDaColecao(ambiente, colecao), { filtros }))
      achados.push(...pagina)
    return achados
  }

/** Os mesmos registros que a página acompanha, de uma pessoa; sem os limites de quem pediu. */
export const lerRegistrosDoPonto = (
  banco: Banco,
  ambiente: string,
  periodo: Periodo,
  funcionarioId: string,
): Promise<RegistrosDoPonto> => lerRegistrosCom(buscarEm(banco, ambiente), periodo, funcionarioId)

/** As diárias de uma pessoa que tocam o período. */
export const lerDiarias = async (
  banco: Banco,
  ambiente: string,
  periodo: Periodo,
  funcionarioId: string,
): Promise<DiariasPorPessoa> =>
  abrirDiarias(await buscarEm(banco, ambiente)<DiariasReunidas>(buscaDasDiarias(periodo, funcionarioId)))

/** As folhas já pagas que tocam o período, com as horas extras lançadas para a pessoa. */
export async function lerFolhasPagas(
  banco: Banco,
  ambiente: string,
  periodo: Periodo,
  funcionarioId: string,
): Promise<FolhasPagas> {
  const buscar = buscarEm(banco, ambiente)
  const [dosMeses, dasExtras] = buscasDasFolhasPagas(periodo, funcionarioId)
  const [meses, extras] = await Promise.all([buscar<MesPago>(dosMeses), buscar<ExtrasPagas>(dasExtras)])
  return { meses, extras }
}

/** Os de todos, com as batidas por abrir. */
export async function lerPontoDeTodos(banco: Banco, ambiente: string, periodo: Periodo): Promise<RegistrosDoPonto> {
  const outros = await lerAlemDasBatidas(buscarEm(banco, ambiente), periodo)
  return { pontos: await lerBatidasPorAbrir(banco, ambiente, periodo), ...outros }
}
