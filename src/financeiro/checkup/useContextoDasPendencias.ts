/*
 * Assembles from live readings the contexto that pendenciasDaDespesa asks for, along with the
 * state of those readings.
 */
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Dia } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useContas } from '../contas/useContas'
import { usePlanoDeContas } from '../plano/usePlanoDeContas'
import { type ContextoDasPendencias, idsDosCaixas } from './pendenciasDaDespesa'

export function useContextoDasPendencias(hoje: Dia) {
  const plano = usePlanoDeContas()
  const empresas = useCollection('empresas')
  const { fechadoAte } = useParametrosDP().config
  const { categorias } = plano
  const { contas, ...dasContas } = useContas()
  // Memoized because useCheckupFinanceiro lists this object among its dependencies: a new one on
  // each render would redo the whole checkup every time.
  const contexto = useMemo(
    (): ContextoDasPendencias => ({
      hoje,
      fechadoAte,
      empresas: empresas.data,
      categorias,
      caixas: idsDosCaixas(contas),
    }),
    [hoje, fechadoAte, empresas.data, categorias, contas],
  )
  return { contexto, ...estadoDasLeituras(plano, empresas, dasContas) }
}
