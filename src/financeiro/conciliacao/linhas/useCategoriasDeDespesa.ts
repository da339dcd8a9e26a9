import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { usePlanoDeContas } from '../../plano/usePlanoDeContas'
import { aprenderCategorias } from '../extratos/categorizacaoAuto'

const DESPESAS_QUE_ENSINAM = 300

/** As categorias em que se pode lançar uma despesa, e como se classificaram as últimas. */
export function useCategoriasDeDespesa() {
  const plano = usePlanoDeContas().categorias
  // As da folha, e as outras que se lançam sozinhas, são tantas por mês que não deixariam lugar a um aluguel.
  const { data: pagas } = useCollection(
    'despesas',
    onde('origem', '==', null),
    onde('dataPagamento', '>', ''),
    ordenarPor('dataPagamento', 'desc'),
    limitar(DESPESAS_QUE_ENSINAM),
  )
  return useMemo(() => {
    const deDespesa = plano.filter(({ arquivada, grupo }) => !arquivada && grupo !== 'receita-operacional')
    return { categorias: new Map(deDespesa.map(({ id, nome }) => [id, nome])), aprendizado: aprenderCategorias(pagas) }
  }, [plano, pagas])
}
