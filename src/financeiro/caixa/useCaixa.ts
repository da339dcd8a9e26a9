/*
 * Reads the movements of one caixa and derives its state with estadoDoCaixa, under the normalised
 * parameters; gravarMovimentoDeCaixa leaves the writing to a server function.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { useCollection } from '@/data/leituras/ganchos'
import { estadoDoCaixa } from './estadoDoCaixa'
import { normalizarParametrosDoCaixa, type ParametrosDoCaixa } from './parametros'
import type { EstadoDoCaixa } from './tipos'

export const gravarMovimentoDeCaixa =
  noServidor<typeof import('../servidor/gravarMovimentoDeCaixa.funcao')>('gravarMovimentoDeCaixa')

export function useParametrosDoCaixa(): ParametrosDoCaixa {
  const { caixinha } = useParametrosDP().config
  // Keeps the same object while caixinha doesn't change; a new one on each render would make
  // useCaixa replay the movements every time.
  return useMemo(() => normalizarParametrosDoCaixa(caixinha), [caixinha])
}

export interface CaixaLido {
  estado: EstadoDoCaixa
  params: ParametrosDoCaixa
}

export function useCaixa(contaId: string) {
  const params = useParametrosDoCaixa()
  const { data, carregando, erro } = useCollection('caixa_movimentos', onde('contaId', '==', contaId))
  const estado = useMemo(() => estadoDoCaixa(contaId, data, params), [contaId, data, params])
  return { estado, params, carregando, erro }
}
