import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import {
  type AfastamentoInss,
  COLECAO_AFASTAMENTOS_INSS,
  inicioEfetivoDoPeriodo,
  type PeriodoDoInss,
} from './acompanhamento'

export function useAcompanhamentoInss(periodo: PeriodoDoInss, leSaude: boolean) {
  const funcionarioId = (leSaude && periodo.funcionarioId) || ''
  const ausencias = useOcorrencias(funcionarioId ? AUSENCIAS : semColecao, onde('funcionarioId', '==', funcionarioId))
  const guardado = useDoc<AfastamentoInss>(funcionarioId ? COLECAO_AFASTAMENTOS_INSS : semColecao, periodo.id)
  return {
    inss: guardado.data?.inss ?? null,
    inicioEfetivo: useMemo(() => inicioEfetivoDoPeriodo(periodo, ausencias.data), [periodo, ausencias.data]),
    ...juntarLeituras(ausencias, guardado),
  }
}
