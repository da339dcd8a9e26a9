import { diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { emLista } from '@/data/texto/basico'
import type { Medicao } from './tipos'

type MedicaoFechada = Pick<Medicao, 'postos' | 'valores' | 'entradasDepois'>

/** Reaberta e fechada de novo, ela já as contou. */
const entradasPorContar = ({ valores, entradasDepois = [] }: MedicaoFechada) =>
  valores ? entradasDepois.filter(({ em }) => em > valores.fechadaEm) : []

export const temEntradasPorContar = (medicao: MedicaoFechada): boolean => entradasPorContar(medicao).length > 0

/** O turno coberto que só depois se soube ficaria descontado ao cliente, e o que afinal ninguém fez, cobrado. */
export function avisoDasEntradasDepois(medicao: MedicaoFechada): string | null {
  const porPosto = [...agruparPor(entradasPorContar(medicao), ({ postoId }) => postoId)]
  const onde = porPosto.map(([id, delas]) => {
    const dias = [...new Set(delas.map(({ dia }) => dia))].sort().map(diaEMes)
    return `${medicao.postos.find(({ postoId }) => postoId === id)?.nome ?? 'um posto'} (${emLista(dias)})`
  })
  return onde.length
    ? `depois de a medição se fechar, mudaram as entradas batidas em ${emLista(onde)} — confira os turnos cobertos`
    : null
}
