/*
 * Decides who gets a manual sheet for a period and who is left out, with a reason for each
 * exclusion. pessoasDaFolhaManual adjusts each record to the month the period ends in, asks
 * motivoForaDaFolha for a reason and puts the person in one of two lists. resumoDosDeFora groups
 * the excluded by reason, and estaNoRecorte narrows posts by id and client.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { dataDaSaida, estaDesligada } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { trabalhaSoPorDiaria } from '@/cadastro/vinculo'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { lerDataIso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { todosNaData } from '@/data/passado/passado'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { type PostoDaPessoa, postosDasPessoas } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'

export const MOTIVOS_FORA_DA_FOLHA = {
  freelancer: 'freelancer não tem folha de ponto (diária não é jornada de empregado)',
  'desligado-antes': 'saiu da empresa antes do começo do período',
  'desligado-sem-data':
    'a ficha diz "Desligado" sem a data de saída — corrija a ficha para saber se trabalhou no período',
  'admitido-depois': 'admitido depois do fim do período',
}
export type MotivoForaDaFolha = keyof typeof MOTIVOS_FORA_DA_FOLHA

const EM_POUCAS_PALAVRAS: Record<MotivoForaDaFolha, [um: string, varios: string]> = {
  freelancer: ['freelancer', 'freelancers'],
  'desligado-antes': ['desligado antes do período', 'desligados antes do período'],
  'desligado-sem-data': ['desligado sem data de saída na ficha', 'desligados sem data de saída na ficha'],
  'admitido-depois': ['admitido depois do período', 'admitidos depois do período'],
}

export function motivoForaDaFolha(
  pessoa: Funcionario,
  escalas: readonly Lotacao[],
  de: Dia,
  ate: Dia,
): MotivoForaDaFolha | null {
  // Order matters: the first reason that applies is the one shown, so a freelancer who has also
  // left is reported as a freelancer.
  if (trabalhaSoPorDiaria(pessoa, escalas)) return 'freelancer'
  if (pessoa.contratacaoCancelada) return 'desligado-antes'
  // Asked for the first day of the period, not the last, so that leaving halfway does not cost the
  // person the sheet. Without a leaving date the reason given is the one that asks for the record
  // to be corrected.
  if (estaDesligada(pessoa, de)) return dataDaSaida(pessoa) ? 'desligado-antes' : 'desligado-sem-data'
  // Both sides are ISO text. Admission on the last day still gets a sheet, since only a later one
  // excludes.
  return (lerDataIso(pessoa.admissao) ?? '') > ate ? 'admitido-depois' : null
}

export interface PessoaDaFolha {
  ficha: Funcionario
  principal: PostoDaPessoa
  lotacoes: PostoDaPessoa[]
}

export interface ForaDaFolha {
  id: string
  nome: string
  motivo: MotivoForaDaFolha
}

/**
 * Fills only principal; lotacoes stays empty, and that is what later marks the sheet as having no
 * post.
 */
const SEM_POSTO: PostoDaPessoa = { postoId: '', postoNome: '', clienteId: '', clienteNome: '' }

export const porNome = (a: { nome?: string }, b: { nome?: string }): number => compararTexto(a.nome, b.nome)

type Pedido = Parameters<typeof postosDasPessoas>[0] & Periodo & { funcionarios: readonly Funcionario[] }

export function pessoasDaFolhaManual(pedido: Pedido): { elegiveis: PessoaDaFolha[]; fora: ForaDaFolha[] } {
  // Posts are resolved with the allocations as they were on the last day, while the freelancer
  // test below gets the allocations as they came in.
  const postosDe = postosDasPessoas({ ...pedido, escalas: todosNaData(pedido.escalas, pedido.ate) })
  const escalasDe = porPessoa(pedido.escalas)
  const elegiveis: PessoaDaFolha[] = []
  const fora: ForaDaFolha[] = []
  // toSorted copies, so the caller's list keeps its order; both results inherit the name order.
  for (const guardada of pedido.funcionarios.toSorted(porNome)) {
    const ficha = noContratoDoMes(guardada, pedido.ate.slice(0, 7))
    const motivo = motivoForaDaFolha(ficha, escalasDe.get(ficha.id) ?? [], pedido.de, pedido.ate)
    const lotacoes = postosDe.get(ficha.id) ?? []
    if (motivo) fora.push({ id: ficha.id, nome: ficha.nome, motivo })
    else elegiveis.push({ ficha, principal: lotacoes[0] ?? SEM_POSTO, lotacoes })
  }
  return { elegiveis, fora }
}

/**
 * The length of each group becomes quantos, which also picks the short wording; texto carries the
 * full explanation.
 */
export const resumoDosDeFora = (fora: readonly ForaDaFolha[]) =>
  [...agruparPor(fora, ({ motivo }) => motivo)].map(([motivo, { length: quantos }]) => ({
    motivo,
    quantos,
    curto: pluralizar(quantos, ...EM_POUCAS_PALAVRAS[motivo]),
    texto: MOTIVOS_FORA_DA_FOLHA[motivo],
  }))

export interface Recorte {
  postoIds?: readonly string[]
  clienteId?: string
}

/**
 * A missing or empty filter lets every post through, and both must match when both are given: two
 * post ids and one client accept only those posts that also belong to that client.
 */
export const estaNoRecorte = (posto: PostoDaPessoa, { postoIds, clienteId }: Recorte = {}): boolean =>
  (!postoIds?.length || postoIds.includes(posto.postoId)) && (!clienteId || posto.clienteId === clienteId)
