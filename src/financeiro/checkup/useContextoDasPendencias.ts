import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useParametrosDP } from '@/folha/parametros'
import type { EmpresaDoCabecalho } from '@/sessao/empresa'
import { usePlanoDeContas } from '../plano/usePlanoDeContas'
import type { ContextoDasPendencias } from './pendenciasDaDespesa'

export function useContextoDasPendencias(hoje: Dia) {
  const plano = usePlanoDeContas()
  const empresas = useCollection<EmpresaDoCabecalho>('empresas')
  const { fechadoAte } = useParametrosDP().config
  const { categorias } = plano
  const empresasAtivas = empresas.data.filter(({ ativo }) => ativo !== false).length
  const contexto = useMemo(
    (): ContextoDasPendencias => ({ hoje, fechadoAte, empresasAtivas, categorias }),
    [hoje, fechadoAte, empresasAtivas, categorias],
  )
  return { contexto, ...estadoDasLeituras(plano, empresas) }
}
