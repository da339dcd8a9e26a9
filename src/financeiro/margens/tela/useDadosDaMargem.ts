import { useMemo } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { useEmpresa } from '@/sessao/empresa'
import { estadoDasLeituras } from '../../periodo/leituras'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { usePlanoDeContas } from '../../plano/usePlanoDeContas'

export function useDadosDaMargem(de: Mes, ate: Mes) {
  const { empresaSelecionada: empresaId } = useEmpresa()
  const plano = usePlanoDeContas()
  const titulos = useTitulosDoPeriodo({ de, ate })
  const postos = useCollection('postos')
  const contratos = useCollection('contratos')
  const [{ faturas, despesas }, { categorias }] = [titulos, plano]
  const pedido = useMemo(
    () => ({ faturas, despesas, categorias, de, ate, empresaId, postos: postos.data, contratos: contratos.data }),
    [faturas, despesas, categorias, de, ate, empresaId, postos.data, contratos.data],
  )
  return { pedido, leitura: estadoDasLeituras(titulos, plano, postos, contratos) }
}
