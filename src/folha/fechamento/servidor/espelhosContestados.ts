/*
 * Turns contested monthly mirrors into at most one caveat for closing the payroll. The contested
 * answers are read for the month and matched to the people of this payroll; only for those people
 * is the current snapshot rebuilt from the payroll context. An answer keeps its person in the
 * caveat while comparing it with that snapshot finds no change.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { montadorDoEspelho } from '@/ponto/espelho/linhasDoEspelho'
import { mudaramDepoisDe } from '@/ponto/espelho/retratoDoMes'
import { lerEspelhosContestados } from '@/ponto/espelho/servidor/lerEspelhosContestados'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { primeirosNomes } from '../travasDoFechamento'

/** O ponto de cada um, como o espelho o mostraria agora. */
function retratosDeAgora(contexto: ContextoDaFolha, pessoas: readonly PessoaDaPrevia[]): Map<string, string> {
  const { competencia: mes, agora, ponto, escalas, postos, contratosDoCliente, calendarios, diarias, config } = contexto
  const { toleranciaAtrasoMin, minutosParaFalta } = config
  const { linhaDe } = montadorDoEspelho({
    mes,
    agora,
    calendarios,
    diarias,
    clientes: [],
    empresas: [],
    escalas: pessoas.flatMap(({ func }) => escalas.get(func.id) ?? []),
    postos: [...postos.values()],
    contratos: [...contratosDoCliente.values()].flat(),
    tolerancias: { toleranciaAtrasoMin, minutosParaFalta },
  })
  return new Map(pessoas.map(({ func }) => [func.id, linhaDe(func, ponto).pessoaDoEspelho.retrato]))
}

/**
 * Quem responde ao espelho que lhe falta um dia disse-o a tempo, como quem o pede pelo portal. Corrigido o ponto depois disso, alguém
 * já o leu.
 */
export async function ressalvaDosEspelhosContestados(
  banco: Banco,
  ambiente: string,
  contexto: ContextoDaFolha,
  pessoas: readonly PessoaDaPrevia[],
): Promise<RessalvaDaFolha[]> {
  const contestados = await lerEspelhosContestados(banco, ambiente, contexto.competencia)
  const deQuem = new Set(contestados.map(({ funcionarioId }) => funcionarioId))
  const contestaram = pessoas.filter(({ func }) => deQuem.has(func.id))
  if (!contestaram.length) return []
  const agora = retratosDeAgora(contexto, contestaram)
  // An empty list from mudaramDepoisDe means nothing moved since the answer, so it still has to be
  // read. Answers from people outside pessoas have no entry in agora and drop out here.
  const porLer = contestados.filter(
    um => agora.has(um.funcionarioId) && !mudaramDepoisDe(um, agora.get(um.funcionarioId), contexto.hoje).length,
  )
  // Walks the people, not the answers: someone with two unread answers is named and counted once.
  // A missing name becomes an empty string, which still counts towards quantos.
  const nomes = contestaram.flatMap(({ func }) =>
    porLer.some(um => um.funcionarioId === func.id) ? (func.nome ?? '') : [],
  )
  if (!nomes.length) return []
  const texto = `Com o espelho do mês contestado, ou aceito com ressalva, e o ponto ainda igual: ${primeirosNomes(nomes)}. Leia a resposta em “Espelho de ponto” antes de fechar.`
  return [{ chave: `espelho-contestado:${nomes.length}`, texto, quantos: nomes.length }]
}
