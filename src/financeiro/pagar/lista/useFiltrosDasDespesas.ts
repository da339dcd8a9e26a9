/*
 * Joins the filters that came in the address with those the screen keeps. The day range is stored
 * as venceDe and venceAte, handed out as de and ate, and translated back by mudar. The report's
 * range lives in separate state.
 */
import { useCallback, useMemo, useState } from 'react'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { type FiltrosDasDespesas, filtrosDoEndereco, situacaoDoEndereco } from './filtros'

/** No endereço, "de" e "ate" são os meses do relatório que trouxe a pessoa até aqui: os dias da lista têm outro nome. */
export function useFiltrosDasDespesas(empresaId: string) {
  const [parametros] = useParametrosDaUrl()
  // The initialiser runs once per mount, so later changes to the address do not touch the filters.
  const [{ doRelatorio: pedido, de: _, ate: __, ...doLink }] = useState(() => filtrosDoEndereco(parametros))
  const [guardados, guardar] = useFiltrosDaTela({ ...doLink, venceDe: '', venceAte: '' })
  const { venceDe, venceAte, competencia } = guardados
  // A stored day range or competencia wins over the range the link asked for.
  const [doRelatorio, setDoRelatorio] = useState(venceDe || venceAte || competencia ? null : pedido)

  const filtros = useMemo((): FiltrosDasDespesas => {
    const { venceDe: de, venceAte: ate, ...outros } = guardados
    return { ...outros, situacao: situacaoDoEndereco(outros.situacao), de, ate, doRelatorio, empresaId }
  }, [guardados, doRelatorio, empresaId])
  const mudar = useCallback(
    ({ de, ate, doRelatorio: novo, empresaId: _, ...outros }: Partial<FiltrosDasDespesas>) => {
      // Undefined leaves a date as it was; an empty string is written, and so clears it.
      guardar({ ...outros, ...(de !== undefined && { venceDe: de }), ...(ate !== undefined && { venceAte: ate }) })
      if (novo !== undefined) setDoRelatorio(novo)
    },
    [guardar],
  )
  return { filtros, mudar }
}
