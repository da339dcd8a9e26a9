import type { Trabalhos } from '@nuvem/servidor/trabalhos/trabalhos'
import { calcularMes, type MesCalculado } from '../calcularMes'
import type { ContextoDaFolha } from '../contexto'
import { type ContaDaParte, juntarContas, repartirMes } from './partesDoMes'

/** A folha de todos, repartida pelas linhas de trabalho quando é de muita gente: os outros ambientes nem a notam. */
export async function calcularMesEmLinhas(
  contexto: ContextoDaFolha,
  trabalhos: Trabalhos,
  ambiente: string,
): Promise<MesCalculado> {
  const partes = trabalhos.partesPara(contexto.funcionarios.length)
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
