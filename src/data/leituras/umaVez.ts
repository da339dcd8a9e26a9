import { lerConsulta, onde, type Restricao } from '@nuvem/cliente/banco'
import { type Filtro, MAXIMO_DE_VALORES } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { lerAtorAtual } from '@/sessao/atual'
import { fatiar } from '../empresa/fatiar'
import type { LeituraPeloNome, Ler, Registro } from './colecoes'
import { consultaDaPessoa } from './portao'

async function lerRegistros<T extends Registro>(colecao: string, ...restricoes: Restricao[]): Promise<T[]> {
  const ator = lerAtorAtual()
  if (!ator) throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
  const { docs } = await lerConsulta(consultaDaPessoa(ator, colecao, ...restricoes))
  return docs.map(doc => ({ ...doc.data<T>(), id: doc.id }))
}

/** Os registros como estão agora, sem continuar a acompanhá-los: para ações, e não para telas. */
export const lerUmaVez = lerRegistros as LeituraPeloNome<'umaVez', Restricao[]>

/** O mesmo, para o que também se lê no servidor, onde o faz `leitorDoAmbiente` ou `leitorDeUmaVez`. */
export const lerNaPagina = ((colecao: string, ...filtros: Filtro[]) =>
  lerRegistros(colecao, ...filtros.map(filtro => onde(...filtro)))) as Ler

async function lerEmFatias(colecao: string, campo: string, valores: Iterable<string>, ...restricoes: Restricao[]) {
  const fatias = fatiar([...new Set(valores)], MAXIMO_DE_VALORES)
  return (await Promise.all(fatias.map(fatia => lerRegistros(colecao, onde(campo, 'in', fatia), ...restricoes)))).flat()
}

/** Os registros em que o campo tem um destes valores, quantos eles forem: uma consulta só aceita mil. */
export const lerComValores = lerEmFatias as LeituraPeloNome<'umaVez', [string, Iterable<string>, ...Restricao[]]>
