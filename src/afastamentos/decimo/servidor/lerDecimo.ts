/*
 * Loads from the database what the 13º calculation needs, with the queries themselves defined by
 * the modules that consume the records. Each query is read page by page to its end, and groups of
 * queries become an object with one list per name. Clock punches are read apart, for one employee
 * at a time.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import { type Busca, buscasDasBatidas, leitorDasBatidas } from '@/escalas/batidas/batidasReunidas'
import type { BatidasReunidas } from '@/ponto/tipos'
import { buscasDosAfastados, type RegistrosDosAfastados } from '../afastadaNoAno'
import { buscasDoDecimo, type RegistrosDoDecimo } from '../apuracao'

async function lerTudo<T>(banco: Banco, ambiente: string, { colecao, filtros }: Busca): Promise<T[]> {
  const achados: T[] = []
  for await (const pagina of banco.paginas<T>(caminhoDaColecao(ambiente, colecao), { filtros })) achados.push(...pagina)
  return achados
}

/**
 * The queries run one after the other, and each result keeps the key of its query. The cast to `R`
 * is not checked at run time, so the keys and collections must match the type.
 */
async function lerListas<R>(banco: Banco, ambiente: string, buscas: Record<keyof R, Busca>): Promise<R> {
  const listas: Record<string, unknown[]> = {}
  for (const [nome, busca] of Object.entries<Busca>(buscas)) listas[nome] = await lerTudo(banco, ambiente, busca)
  return listas as R
}

export async function lerRegistrosDoDecimo(
  banco: Banco,
  ambiente: string,
  ano: number,
  pessoas?: string[],
): Promise<RegistrosDoDecimo> {
  const registros = await lerListas<Omit<RegistrosDoDecimo, 'biblioteca'>>(
    banco,
    ambiente,
    buscasDoDecimo(ano, pessoas),
  )
  return { ...registros, biblioteca: await banco.buscar('convencoes') }
}

export const lerAfastados = (banco: Banco, ambiente: string, ano: number, pessoas: string[]) =>
  lerListas<RegistrosDosAfastados>(banco, ambiente, buscasDosAfastados(ano, pessoas))

/** De uma pessoa por vez: um ano de batidas da empresa inteira não cabe na memória. */
export async function lerBatidasDoAno(banco: Banco, ambiente: string, ano: number, funcionarioId: string) {
  const periodo = { de: `${ano}-01-01`, ate: `${ano}-12-31` }
  const buscas = buscasDasBatidas(periodo, funcionarioId)
  // One person's queries can run together; their results are joined before the reader groups them.
  const reunidas = await Promise.all(buscas.map(busca => lerTudo<BatidasReunidas>(banco, ambiente, busca)))
  return leitorDasBatidas(periodo)(reunidas.flat()).get(funcionarioId)
}
