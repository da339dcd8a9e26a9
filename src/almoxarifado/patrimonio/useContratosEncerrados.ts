import { useMemo } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { contratosADesmobilizar } from '@/faturamento/contratos/contratoSituacao'
import { contratosComBens } from './pendenciasDoAcervo'
import type { Acervo } from './useAcervo'

/** Os contratos que acabaram ou estão acabando, com o que a empresa ainda tem nos postos deles. */
export function useContratosEncerrados({ ativos, postos }: Pick<Acervo, 'ativos' | 'postos'>) {
  const { data: contratos, ...doContrato } = useCollection('contratos')
  const { data: encerramentos, ...doEncerramento } = useCollection('contratos_encerramentos')
  const encerrados = useMemo(() => {
    const porContrato = agruparPor(encerramentos, ({ contratoId }) => contratoId)
    return contratosComBens(contratosADesmobilizar(contratos, porContrato, hoje()), contratos, postos, ativos)
  }, [contratos, encerramentos, postos, ativos])
  return {
    encerrados,
    // Quem só cuida do material não lê os contratos, e não recolhe por eles.
    ...juntarLeituras(doContrato, doEncerramento),
  }
}
