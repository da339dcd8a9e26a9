/*
 * Works out on screen which accounts have late statements, in the same two passes as the mail
 * routine: first by the accounts' stamps, then again with the imported statements that could
 * change the result.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { partesNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { extratosAtrasados, type FrescorDoExtrato } from '../conciliacao/extratos/frescorDoExtrato'
import { useContas } from '../contas/useContas'
import { buscaDosExtratos } from './buscaDosExtratos'

/** Nulo enquanto falta ler alguma coisa: ninguém é cobrado por um extrato que já importou. */
export function useExtratosAtrasados(): FrescorDoExtrato[] | null {
  const hoje = partesNoFuso(useAgora()).dataISO
  const { contas, carregando, erro } = useContas()
  const dp = useDoc<{ id: string; feriadosExtras?: Dia[] }>('config', 'dp')
  const feriadosExtras = dp.data?.feriadosExtras
  // Depends on the day as text, not on the instant, so a clock tick within the same day does not
  // recalculate.
  const peloCarimbo = useMemo(() => extratosAtrasados(contas, hoje, { feriadosExtras }), [contas, hoje, feriadosExtras])
  // Hooks must run on every render, so with no late account the call stays and semColecao takes
  // the collection's place.
  const extratos = useColecaoConferida(
    peloCarimbo.length ? 'extratos_importados' : semColecao,
    ...buscaDosExtratos(peloCarimbo).map(filtro => onde(...filtro)),
  )
  const lido = !(carregando || erro || dp.carregando || extratos.carregando || extratos.erro)
  return useMemo(
    () => (lido ? extratosAtrasados(contas, hoje, { feriadosExtras }, extratos.data) : null),
    [lido, contas, hoje, feriadosExtras, extratos.data],
  )
}
