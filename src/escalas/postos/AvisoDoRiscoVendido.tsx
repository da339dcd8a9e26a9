/*
 * Warns, while a post is being edited, about risks found by comparing what was sold, what the form
 * marks and the employee records of the people allocated there. The records are read in a second
 * query that depends on the ids from the first.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Posto } from '../tipos'
import type { FormularioDoPosto } from './formularioDoPosto'
import { riscosPorMarcar } from './riscoVendido'

interface Props {
  posto: Posto
  form: Pick<FormularioDoPosto, 'insalubridadePct' | 'adicionalPericulosidade'>
}

export function AvisoDoRiscoVendido({ posto: { id, previstos = [] }, form }: Props) {
  const escalas = useCollection('escalas', onde('postoId', '==', id))
  const ids = escalas.data.filter(lotacaoEmVigor).map(({ funcionarioId }) => funcionarioId)
  // With nobody allocated there are no ids to search for, so the query is pointed at semColecao.
  const fichas = useCollection(ids.length ? 'funcionarios' : semColecao, onde(CAMPO_ID, 'in', ids))
  // Quem não lê as fichas não sabe se o adicional já está nelas, e o marcaria no posto para todos.
  if ([escalas, fichas].some(({ carregando, erro, semAcesso }) => carregando || erro || semAcesso)) return null
  // The form's percentage is converted to a number for the comparison, and an empty text becomes
  // 0.
  const doPosto = { ...form, insalubridadePct: Number(form.insalubridadePct) }
  return riscosPorMarcar(previstos, doPosto, fichas.data).map(({ frase }) => <Aviso key={frase}>{frase}</Aviso>)
}
