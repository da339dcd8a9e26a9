/*
 * Rebuilds the employee, post and company as they stood on a given day, in the shape the
 * disciplinary paper takes.
 */
import type { Dia } from '@/data/calendario/dias'
import { emLista } from '@/data/texto/basico'
import { postosDoDia, postosNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import { empresaNoDia } from '../contrato/empresaDeOrigem'
import { contratoNaData } from '../contrato/vigenciaContratual'
import type { FichaAberta } from '../ficha/tipos'
import type { Funcionario } from '../tipos'
import type { DadosDaMedidaDisciplinar } from './papelMedidaDisciplinar'

/** A pessoa, o posto e a empresa do dia do fato: a medida escreve-se muitas vezes com ela já noutro lugar. */
export function quemEraNoDia(
  { empresas, postos, lotacoes }: Pick<FichaAberta, 'empresas' | 'postos' | 'lotacoes'>,
  guardada: Funcionario,
  dia: Dia,
): Pick<DadosDaMedidaDisciplinar, 'funcionario' | 'posto' | 'empresa'> {
  // The fallback asks about a period of one day and runs when the first lookup has no answer. An
  // empty list is an answer, so it does not trigger the fallback.
  const noDia =
    postosDoDia(lotacoes, guardada)?.(dia) ??
    postosNoPeriodo(lotacoes, guardada, { de: dia, ate: dia }, () => '').map(({ postoId }) => postoId)
  // Filtering the posts keeps their own order, names a repeated id once and skips ids with no
  // matching post.
  const nomes = postos.filter(({ id }) => noDia.includes(id)).map(({ nome }) => nome)
  return {
    funcionario: contratoNaData(guardada, dia),
    posto: nomes.length ? { nome: emLista(nomes) } : null,
    empresa: empresas.find(({ id }) => id === empresaNoDia(guardada, dia)),
  }
}
