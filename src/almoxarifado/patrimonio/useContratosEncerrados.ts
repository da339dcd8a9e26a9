import { useMemo } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useCollection } from '@/data/leituras/ganchos'
import { contratosADesmobilizar } from '@/faturamento/contratos/contratoSituacao'
import { contratosComBens } from './pendenciasDoAcervo'
import type { Acervo } from './useAcervo'

/** Os contratos que acabaram ou estão acabando, com o que a empresa ainda tem nos postos deles. */
export function useContratosEncerrados({ ativos, postos }: Pick<Acervo, 'ativos' | 'postos'>) {
  const { data: contratos } = useCollection('contratos')
  const { data: encerramentos } = useCollection('contratos_encerramentos')
  return useMemo(() => {
    const doContrato = agruparPor(encerramentos, ({ contratoId }) => contratoId)
    return contratosComBens(contratosADesmobilizar(contratos, doContrato, hoje()), postos, ativos)
  }, [contratos, encerramentos, postos, ativos])
}
