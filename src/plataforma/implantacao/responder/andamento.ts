/*
 * Sums up the whole form in one line for the header: how many required questions are answered, and
 * the most urgent saving state among all of them. SITUACOES is searched in order, so one question
 * in error outweighs others still saving.
 */
import type { Tom } from '@/data/ui/avisos/Selo'
import type { EstadoDoFormulario } from './FormularioAberto'

export interface AndamentoDoFormulario {
  /** "3 de 17", das obrigatórias. */
  progresso: string
  situacao: string
  tom: Tom
}

type TipoDoEstado = NonNullable<EstadoDoFormulario['perguntas'][string]['estado']>['tipo']

/** O que pede atenção primeiro. */
const SITUACOES: readonly { tipos: readonly TipoDoEstado[]; situacao: string; tom: Tom }[] = [
  { tipos: ['invalido', 'erro'], situacao: 'Há respostas para conferir', tom: 'grave' },
  { tipos: ['pendente'], situacao: 'Esperando o sinal para salvar', tom: 'atencao' },
  { tipos: ['digitando', 'salvando'], situacao: 'Salvando…', tom: 'aCaminho' },
]

export function andamentoDoFormulario({ setores, perguntas }: EstadoDoFormulario): AndamentoDoFormulario {
  // Adds up the areas: 2 of 5 and 1 of 12 become “3 de 17”.
  const soma = (campo: 'respondidas' | 'obrigatorias') =>
    setores.reduce((total, { progresso }) => total + progresso[campo], 0)
  const estados = new Set(Object.values(perguntas).map(({ estado }) => estado?.tipo))
  // Questions with no state, or already saved, match no entry and fall to this default.
  const { situacao, tom } = SITUACOES.find(({ tipos }) => tipos.some(tipo => estados.has(tipo))) ?? {
    situacao: 'Tudo salvo',
    tom: 'ok',
  }
  return { progresso: `${soma('respondidas')} de ${soma('obrigatorias')}`, situacao, tom }
}
