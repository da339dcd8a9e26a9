/*
 * Turns staff records and outside providers into one common shape, then lists for each active
 * guard the documents that have expired, are about to expire or have no date. The two converters
 * build that shape, so the check itself does not depend on where a person came from. vigiaCnv
 * filters and sorts the people, and takes the totals, the expired flag and the signature from that
 * one list, so they agree with each other. Nothing is read or kept here: the caller passes in
 * today's date.
 */
import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import type { Prestador } from '../prestador'
import { estaAtivaEm } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import {
  type ComFuncao,
  diasAteAValidade,
  ehVigilante,
  type SituacaoDaValidade,
  situacaoDaValidade,
} from '../validades'

export const diasDeAvisoCnv = 30

/** Uma pessoa como a vigia a vê, venha ela do quadro ou da lista de quem trabalha em eventos. */
export interface PessoaVigiada extends ComFuncao {
  id: string
  nome: string
  origem: 'colaborador' | 'prestador'
  ativo: boolean
  cnvValidade?: Dia | undefined
  reciclagemValidade?: Dia | undefined
  cursoEscoltaValidade?: Dia | undefined
}

export const vigiaDoColaborador = (ficha: Funcionario, hoje?: Dia): PessoaVigiada => ({
  id: ficha.id,
  nome: ficha.nome,
  origem: 'colaborador',
  funcao: ficha.cargo ?? '',
  ativo: estaAtivaEm(ficha, hoje),
  cnvValidade: ficha.cnvValidade,
  reciclagemValidade: ficha.reciclagemValidade,
  cursoEscoltaValidade: ficha.cursoEscoltaValidade,
})

/**
 * No escort course date is carried over from a provider, so that document is not checked for one.
 * Only the exact status 'Ativo' counts as active.
 */
export const vigiaDoPrestador = (prestador: Prestador): PessoaVigiada => ({
  id: prestador.id,
  nome: prestador.nome,
  origem: 'prestador',
  funcoes: prestador.funcoes ?? [],
  ativo: prestador.status === 'Ativo',
  cnvValidade: prestador.cnvValidade,
  reciclagemValidade: prestador.reciclagemValidade,
})

export type DocumentoVigiado = 'CNV' | 'Reciclagem' | 'Curso de escolta'

export interface ItemDaVigia {
  doc: DocumentoVigiado
  situacao: Exclude<SituacaoDaValidade, 'ok'>
  /**
   * Filled in together with diasRestantes; both are left out when the situation is 'sem-data'.
   */
  validade?: Dia
  diasRestantes?: number
}

export interface PendenciaDoVigilante {
  id: string
  nome: string
  origem: PessoaVigiada['origem']
  itens: ItemDaVigia[]
}

export interface ResultadoDaVigia {
  pendencias: PendenciaDoVigilante[]
  temVencido: boolean
  /** Muda sempre que muda o conjunto do que está pendente. */
  assinatura: string
  resumo: { vencidos: number; vencendo: number; semData: number }
}

/**
 * CNV and Reciclagem are checked even when undefined, which is how a blank date gets reported. The
 * escort course joins them only when it has a date, so a guard without the course is not reported
 * for it.
 */
function itensDaPessoa(pessoa: PessoaVigiada, hoje: Dia, diasDeAviso: number): ItemDaVigia[] {
  const documentos: [DocumentoVigiado, Dia | undefined][] = [
    ['CNV', pessoa.cnvValidade],
    ['Reciclagem', pessoa.reciclagemValidade],
  ]
  // Só faz escolta quem tem o curso.
  if (pessoa.cursoEscoltaValidade?.trim()) documentos.push(['Curso de escolta', pessoa.cursoEscoltaValidade])
  return documentos.flatMap(([doc, validade]): ItemDaVigia[] => {
    const situacao = situacaoDaValidade(validade, hoje, diasDeAviso)
    if (situacao === 'ok') return []
    if (situacao === 'sem-data') return [{ doc, situacao }]
    // The assertion on validade holds because 'sem-data' has already returned above.
    return [{ doc, situacao, validade: validade!, diasRestantes: diasAteAValidade(validade, hoje) ?? 0 }]
  })
}

/** As validades dos vigilantes em atividade que já passaram, estão por passar ou ninguém preencheu. */
export function vigiaCnv(
  pessoas: readonly PessoaVigiada[],
  hoje: Dia,
  diasDeAviso: number = diasDeAvisoCnv,
): ResultadoDaVigia {
  const pendencias = pessoas
    .filter(pessoa => pessoa.ativo && ehVigilante(pessoa))
    .map(pessoa => ({
      id: pessoa.id,
      nome: pessoa.nome,
      origem: pessoa.origem,
      itens: itensDaPessoa(pessoa, hoje, diasDeAviso),
    }))
    .filter(({ itens }) => itens.length > 0)
    .sort((a, b) => compararTexto(a.nome, b.nome))
  // Counts documents, not people: one guard with both CNV and Reciclagem expired adds 2 to
  // vencidos.
  const quantos = (situacao: ItemDaVigia['situacao']) =>
    pendencias.reduce((soma, { itens }) => soma + itens.filter(item => item.situacao === situacao).length, 0)
  const resumo = { vencidos: quantos('vencido'), vencendo: quantos('vencendo'), semData: quantos('sem-data') }
  // The signature sorts its entries, so a new name that only reorders the people leaves it
  // unchanged. One guard might give "p1:CNV:vencido|p1:Reciclagem:sem-data". Remaining days are
  // not part of it, so it stays the same from day to day until a situation changes.
  return {
    pendencias,
    temVencido: resumo.vencidos > 0,
    assinatura: pendencias
      .flatMap(({ id, itens }) => itens.map(({ doc, situacao }) => `${id}:${doc}:${situacao}`))
      .sort()
      .join('|'),
    resumo,
  }
}
