import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia, Mes } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { type Impedimento, impedimentosDoMes } from './fecharOMes'
import { useControlesDoFaturamento } from './useControlesDoFaturamento'

/** Nulo enquanto não chegou tudo. Ao fechar, o servidor refaz a mesma conta. */
export function useImpedimentosDoMes(mes: Mes, fechadoAte: Mes, hoje: Dia): Impedimento[] | null {
  const { pedidos } = useControlesDoFaturamento()
  const dosMesesAbertos = onde('competencia', '>', fechadoAte)
  const leituras = [
    useCollection('faturas', dosMesesAbertos),
    useCollection('medicoes', dosMesesAbertos),
    useCollection('contratos'),
    useCollection('contratos_encerramentos'),
    useCollection('notas_fiscais', dosMesesAbertos),
    useCollection('empresas'),
  ] as const
  const [
    { data: faturas },
    { data: medicoes },
    { data: contratos },
    { data: encerramentos },
    { data: notas },
    { data: empresas },
  ] = leituras
  const carregando = leituras.some(({ loading }) => loading)
  return useMemo(
    () =>
      carregando
        ? null
        : impedimentosDoMes({
            mes,
            fechadoAte,
            hoje,
            faturas,
            medicoes,
            contratos,
            encerramentos,
            pedidos,
            notas,
            empresas,
          }),
    [carregando, mes, fechadoAte, hoje, faturas, medicoes, contratos, encerramentos, pedidos, notas, empresas],
  )
}
