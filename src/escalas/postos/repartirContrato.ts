import { iguais } from '@nuvem/comum/consulta'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { somaDe } from '@/data/empresa/somaDe'
import type { Contrato } from '@/faturamento/tipos'
import { contratados } from '../agenda/efetivo'
import { funcaoNormalizada } from '../jornada/funcaoDoPosto'
import type { LinhaPrevista, Posto } from '../tipos'

export type PostoDoContrato = Pick<Posto, 'id' | 'nome' | 'previstos' | 'criadoEm'>

/** O do posto, se comprou gente; senão, o primeiro do cliente que a comprou. */
export function contratoDoEfetivo<C extends Pick<Contrato, 'id' | 'clienteId' | 'status' | 'funcoes'>>(
  posto: Pick<Posto, 'clienteId' | 'contratoId'>,
  contratos: readonly C[],
): C | undefined {
  const servem = contratos.filter(c => c.clienteId === posto.clienteId && c.status === 'Ativo' && c.funcoes?.length)
  return servem.find(({ id }) => id === posto.contratoId) ?? servem[0]
}

/** Os que dividem com este posto a gente que o contrato comprou. */
export const outrosDoContrato = (
  postos: readonly Posto[],
  contratoId: string,
  postoId?: string,
): readonly PostoDoContrato[] =>
  postos.filter(outro => outro.id !== postoId && outro.contratoId === contratoId && postoAtivo(outro))

/** Do igual em tudo ao que só tem a função: um contrato muda de horário depois de repartido. */
const PARECENCAS: readonly ((linha: LinhaPrevista) => unknown)[] = [
  ({ quantidade, ...linha }) => linha,
  ({ funcao, escala, horaInicio, horaFim }) => [funcaoNormalizada(funcao), escala, horaInicio, horaFim],
  ({ funcao, escala }) => [funcaoNormalizada(funcao), escala],
  ({ funcao }) => funcaoNormalizada(funcao),
]

/** A linha do contrato de que veio esta, do posto; -1 se o contrato já não a tem. */
function origemDe(linhas: readonly LinhaPrevista[], linha: LinhaPrevista): number {
  const achadas = PARECENCAS.map(de => linhas.findIndex(outra => iguais(de(outra), de(linha))))
  return achadas.find(indice => indice >= 0) ?? -1
}

/** O que o contrato comprou; as linhas que só diferem na quantidade são uma. */
export function linhasARepartir(funcoes: readonly LinhaPrevista[]): LinhaPrevista[] {
  const [aMesma] = PARECENCAS
  const linhas: LinhaPrevista[] = []
  for (const linha of funcoes) {
    const igual = linhas.find(outra => iguais(aMesma!(outra), aMesma!(linha)))
    if (igual) igual.quantidade += contratados(linha)
    else linhas.push({ ...linha, quantidade: contratados(linha) })
  }
  return linhas
}

/** Quantos de cada linha do contrato este posto espera. */
export function quantosEspera(linhas: readonly LinhaPrevista[], { previstos = [] }: PostoDoContrato): number[] {
  const quantos = linhas.map(() => 0)
  for (const linha of previstos) {
    const origem = origemDe(linhas, linha)
    if (origem >= 0) quantos[origem]! += contratados(linha)
  }
  return quantos
}

interface Reparticao {
  linhas: readonly LinhaPrevista[]
  posto: PostoDoContrato
  outros: readonly PostoDoContrato[]
  /** Quem só cuida de alguns postos não tira gente dos outros. */
  mudaOsOutros: boolean
}

/** De cada linha, o número de que se parte (o que o posto tem e o que ninguém tem) e o maior que se aceita. */
export function comecoDaReparticao({ linhas, posto, outros, mudaOsOutros }: Reparticao) {
  const aqui = quantosEspera(linhas, posto)
  const la = outros.map(outro => quantosEspera(linhas, outro))
  return linhas.map(({ quantidade }, i) => {
    const tem = Math.min(aqui[i]!, quantidade)
    const comOsLivres = Math.max(tem, quantidade - somaDe(la, espera => espera[i]!))
    return { numero: comOsLivres, maximo: mudaOsOutros ? quantidade : comOsLivres }
  })
}

export interface MudancaNoPosto {
  antes: PostoDoContrato
  previstos: LinhaPrevista[]
  /** As funções que o posto esperava e o contrato já não tem. */
  saem: string[]
}

/**
 * Como ficam os outros postos do contrato quando este passa a esperar `numeros`: juntos, nunca mais do que ele comprou. O que é demais
 * sai primeiro de quem tem mais. Só os que mudam.
 */
export function outrosQueMudam(
  { linhas, outros }: Pick<Reparticao, 'linhas' | 'outros'>,
  numeros: readonly number[],
): MudancaNoPosto[] {
  const espera = outros.map(outro => quantosEspera(linhas, outro))
  const sai = outros.map(() => linhas.map(() => 0))
  linhas.forEach(({ quantidade }, i) => {
    let demais = numeros[i]! + somaDe(espera, dele => dele[i]!) - quantidade
    const doMaior = outros.map((_, j) => j).sort((a, b) => espera[b]![i]! - espera[a]![i]!)
    for (const j of doMaior) {
      sai[j]![i] = Math.max(0, Math.min(demais, espera[j]![i]!))
      demais -= sai[j]![i]!
    }
  })
  return outros.flatMap((antes, j) => {
    const porSair = sai[j]!
    const previstos = (antes.previstos ?? []).flatMap(linha => {
      const origem = origemDe(linhas, linha)
      if (origem < 0) return []
      const tirados = Math.min(porSair[origem]!, contratados(linha))
      porSair[origem]! -= tirados
      return tirados ? { ...linha, quantidade: contratados(linha) - tirados } : linha
    })
    const ficam = previstos.filter(contratados)
    const saem = (antes.previstos ?? []).filter(linha => origemDe(linhas, linha) < 0).map(({ funcao }) => funcao)
    return iguais(ficam, antes.previstos ?? []) ? [] : { antes, previstos: ficam, saem }
  })
}
