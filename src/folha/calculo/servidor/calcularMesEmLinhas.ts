import type { Trabalhos } from '@nuvem/servidor/trabalhos/trabalhos'
import { calcularMes, type MesCalculado } from '../calcularMes'
import type { ContextoDaFolha } from '../contexto'
import { type ContaDaParte, juntarContas, repartirMes } from '../partesDoMes'

/** Com menos, abrir outra linha e levar-lhe os registros custa mais do que a conta. */
const PESSOAS_POR_LINHA = 300

/** A folha de todos, repartida pelas linhas de trabalho quando é de muita gente: os outros ambientes nem a notam. */
export async function calcularMesEmLinhas(
  contexto: ContextoDaFolha,
  trabalhos: Trabalhos,
  ambiente: string,
  pessoasPorLinha = PESSOAS_POR_LINHA,
): Promise<MesCalculado> {
  const partes = Math.min(trabalhos.aoMesmoTempo, Math.floor(contexto.funcionarios.length / pessoasPorLinha))
  if (partes < 2) return calcularMes(contexto)
  const contas: ContaDaParte[] = []
  const opcoes = { ambiente, aoReceber: (prontas: ContaDaParte[]) => void contas.push(...prontas) }
  await trabalhos.fazerEmPartes<typeof import('./contasDaFolha.trabalho')>(
    'contasDaFolha',
    repartirMes(contexto, partes),
    opcoes,
  )
  return juntarContas(contexto, contas)
}
