import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { normalizarEscolta } from './normalizar'
import { SEGURAM_O_MATERIAL } from './ocupadosNoDia'
import type { Escolta } from './tipos'

export const AINDA_SEGURAM = onde('status', 'in', [...SEGURAM_O_MATERIAL])

const DIAS_PARA_A_BAIXA = 15

/** Ainda se planeja, está na rua, ou espera a baixa. */
const estaAberta = ({ status, baixa }: Escolta): boolean =>
  SEGURAM_O_MATERIAL.includes(status) || (status === 'encerrada' && !baixa)

/**
 * As que saem num mês ou, sem ele, as que ainda pedem alguém: cada missão leva as assinaturas dela, e anos delas
 * pesariam em quem só quer ver as de hoje.
 */
export function useEscoltas(mes: Mes | '') {
  const abertas = useCollection('escoltas', AINDA_SEGURAM)
  const doPeriodo = useCollection(
    'escoltas',
    onde('saidaPrevista', '>=', mes || somarDias(hoje(), -DIAS_PARA_A_BAIXA)),
    onde('saidaPrevista', '<', mes ? proximaCompetencia(mes) : '9'),
  )
  const todas = useMemo(() => mapaPorId([...abertas.data, ...doPeriodo.data]), [abertas.data, doPeriodo.data])
  const escoltas = useMemo(() => {
    const lidas = mes ? doPeriodo.data : [...todas.values()]
    return lidas
      .map(escolta => normalizarEscolta(escolta, escolta.id))
      .filter(escolta => mes || estaAberta(escolta))
      .toSorted((a, b) => (a.saidaPrevista < b.saidaPrevista ? 1 : -1))
  }, [mes, todas, doPeriodo.data])
  return {
    escoltas,
    /** Também das que estão na rua e não são do mês que se vê. */
    codigoDe: (id: string): string => todas.get(id)?.codigo ?? '',
    carregando: doPeriodo.carregando || (!mes && abertas.carregando),
    erro: doPeriodo.erro ?? abertas.erro,
  }
}
