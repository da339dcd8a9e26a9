import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDocumentosPorId } from '@/data/leituras/ganchos'
import { lerVistoria } from '../regras/vistoria'
import type { Vistoria } from '../tipos'

/**
 * As vistorias destes dias, e as devoluções que fecharam depois deles um uso que neles começou. A retirada de antes não
 * vem: os km de um uso são do período em que o carro saiu, e não dos dois.
 */
export function useVistoriasDoPeriodo(periodo: Periodo, veiculoId = '') {
  const { de, ate } = limitesDoPeriodo(periodo)
  const doCarro = veiculoId ? [onde('veiculoId', '==', veiculoId)] : []
  const leitura = useCollection('vistorias', ...doCarro, onde('em', '>=', de), onde('em', '<=', ate))
  const doPeriodo = useMemo(() => leitura.data.map(dados => lerVistoria(dados, dados.id)), [leitura.data])
  const queFaltam = useMemo(() => {
    const vieram = new Set(doPeriodo.map(({ id }) => id))
    return doPeriodo.flatMap(({ tipo, devolucaoId }) =>
      tipo === 'Retirada' && devolucaoId && !vieram.has(devolucaoId) ? devolucaoId : [],
    )
  }, [doPeriodo])
  const deDepois = useDocumentosPorId('vistorias', queFaltam)
  const vistorias = useMemo<Vistoria[]>(
    () => [...doPeriodo, ...Object.values(deDepois).map(dados => lerVistoria(dados, dados.id))],
    [doPeriodo, deDepois],
  )
  return { vistorias, ...estadoDasLeituras(leitura) }
}
