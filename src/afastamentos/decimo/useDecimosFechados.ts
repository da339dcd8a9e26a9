/*
 * Reads the year's 13º closings, whose headers and lines are stored in separate collections, and
 * joins them into whole records. It reports loading until both readings agree, so callers never
 * receive a closing with some of its lines.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Cabecalho, LinhaGuardada } from '@nuvem/comum/linhas'
import { useMemo } from 'react'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { comAsLinhasLidas } from '@/folha/calculo/registrosDaFolha'
import { DECIMO_COM_LINHAS, type DecimoFechado, type LinhaDoDecimoFechado } from '@/folha/decimo/decimoFechado'

type CabecalhoDoDecimo = Omit<DecimoFechado, 'linhas'> & Cabecalho
type Guardada = LinhaGuardada<LinhaDoDecimoFechado> & { id: string }

/** Os fechamentos do ano, ao vivo, também os reabertos; sem ano, nada se lê. */
export function useDecimosFechados(ano: number | null): RespostaDaColecao<DecimoFechado> {
  // Without a year both hooks still run, as React requires the same hooks on each render, but they
  // are pointed at `semColecao`.
  const { colecao, linhas } = ano ? DECIMO_COM_LINHAS : { colecao: semColecao, linhas: semColecao }
  const doAno = onde('ano', '==', ano || 0)
  const cabecalhos = useColecaoConferida<CabecalhoDoDecimo>(colecao, doAno)
  const guardadas = useColecaoConferida<Guardada>(linhas, doAno)
  const lendo = cabecalhos.carregando || guardadas.carregando
  const erro = cabecalhos.erro ?? guardadas.erro
  const { semAcesso } = cabecalhos

  return useMemo(() => {
    // Each header says how many lines it should have. If it says 12 and 9 have arrived, the whole
    // answer counts as loading, including the closings that are already complete.
    const data = comAsLinhasLidas(cabecalhos.data, guardadas.data)
    // As duas leituras chegam em momentos diferentes: um fechamento pela metade ainda está carregando.
    const pelaMetade = data.some(f => f.linhas.length !== f.linhasGuardadas.total)
    // An error ends the loading state; otherwise a closing whose lines failed to arrive would keep
    // the page waiting forever. The data is then empty.
    const carregando = !erro && (lendo || pelaMetade)
    return { data: carregando || erro ? [] : data, carregando, erro, ...(semAcesso && { semAcesso }) }
  }, [cabecalhos.data, guardadas.data, lendo, erro, semAcesso])
}
