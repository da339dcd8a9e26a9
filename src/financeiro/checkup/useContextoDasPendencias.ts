import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useParametrosDP } from '@/folha/parametros'
import type { EmpresaDoCabecalho } from '@/sessao/empresa'
import { useContas } from '../contas/useContas'
import { usePlanoDeContas } from '../plano/usePlanoDeContas'
import { type ContextoDasPendencias, idsDosCaixas } from './pendenciasDaDespesa'

export function useContextoDasPendencias(hoje: Dia) {
  const plano = usePlanoDeContas()
  const empresas = useCollection<EmpresaDoCabecalho>('empresas')
  const { fechadoAte } = useParametrosDP().config
  const { categorias } = plano
  const { contas, ...dasContas } = useContas()
  const empresasAtivas = empresas.data.filter(({ ativo }) => ativo !== false).length
  const contexto = useMemo(
    (): ContextoDasPendencias => ({ hoje, fechadoAte, empresasAtivas, categorias, caixas: idsDosCaixas(contas) }),
    [hoje, fechadoAte, empresasAtivas, categorias, contas],
  )
  return { contexto, ...estadoDasLeituras(plano, empresas, dasContas) }
}
