import type { Filtro } from '@nuvem/comum/consulta'
import type { Dia } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'

/**
 * O que o livro dos postos diz de um dia em diante. São duas perguntas: a mudança marcada para uma data que ainda havia de vir
 * registrou-se antes dele.
 */
export const buscasDoLivro = (dia: Dia): readonly Filtro[] => [
  ['em', '>=', limitesDoPeriodo({ de: dia, ate: dia }).de],
  ['desde', '>=', dia],
]
