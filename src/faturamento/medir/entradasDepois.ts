import { diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { emLista } from '@/data/texto/basico'
import type { Medicao } from './tipos'

type MedicaoContada = Pick<Medicao, 'postos' | 'valores' | 'entradasDepois'>

/** Desde quando uma entrada neste posto já não está na conta. Fechar não conta outra vez: os turnos são os que se apuraram antes. */
export const contadoEm = ({ postos, valores }: MedicaoContada, postoId: string): string | undefined => {
  const posto = postos.find(um => um.postoId === postoId)
  return posto && (posto.contadoEm ?? valores?.fechadaEm)
}

export const entradasPorContar = (medicao: MedicaoContada) =>
  (medicao.entradasDepois ?? []).filter(({ postoId, em }) => {
    const contado = contadoEm(medicao, postoId)
    return !!contado && em > contado
  })

/** O turno coberto que só depois se soube ficaria descontado ao cliente, e o que afinal ninguém fez, cobrado. */
export function avisoDasEntradasDepois(medicao: MedicaoContada): string | null {
  const porPosto = [...agruparPor(entradasPorContar(medicao), ({ postoId }) => postoId)]
  const onde = porPosto.map(([id, delas]) => {
    const dias = [...new Set(delas.map(({ dia }) => dia))].sort().map(diaEMes)
    return `${medicao.postos.find(({ postoId }) => postoId === id)!.nome} (${emLista(dias)})`
  })
  return onde.length
    ? `depois de se contarem os turnos, mudaram as entradas batidas em ${emLista(onde)} — confira os turnos cobertos`
    : null
}
