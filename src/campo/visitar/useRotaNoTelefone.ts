import { useLayoutEffect, useMemo, useRef } from 'react'
import type { Veiculo } from '@/frota/tipos'
import { comAsParadasNovas } from './seguirPosicao'
import type { ExecucaoVisita, ParadaDaRota, RotaDeVisita, VisitaAoPosto } from './visitaEstado'
import { faltaOPainelFinal } from './visitaFrota'

/** A rota como este telefone a conhece: a leitura ao vivo, e o que ele mudou e ela ainda pode não mostrar. */
export function useRotaNoTelefone(aoVivo: ExecucaoVisita, rota: RotaDeVisita, veiculos: readonly Veiculo[] | null) {
  const execucao = useMemo(() => comAsParadasNovas(aoVivo, rota), [aoVivo, rota])
  /** Quem espera por uma foto ou pelo servidor continua com a rota como ela está, e não como estava. */
  const maisNova = useRef({ execucao, aoVivo, veiculos })
  useLayoutEffect(() => {
    maisNova.current = { execucao, aoVivo, veiculos }
  })
  const locais = useRef(new Map<string, VisitaAoPosto>())

  const comoEsta = (): ExecucaoVisita => {
    const atual = maisNova.current.execucao
    return { ...atual, visitas: atual.visitas.map(visita => locais.current.get(visita.postoId) ?? visita) }
  }

  /** As visitas mudadas entram já no que os outros gestos leem; `largar`, quando o servidor responde. */
  function juntarVisitas(mudadas: readonly VisitaAoPosto[]) {
    const guardadas = new Set(maisNova.current.aoVivo.visitas.map(({ postoId }) => postoId))
    const visitasLidas = comoEsta().visitas.filter(({ postoId }) => guardadas.has(postoId))
    for (const visita of mudadas) locais.current.set(visita.postoId, visita)
    const { visitas, clientesIds } = comoEsta()
    return {
      campos: { visitas, clientesIds, visitasLidas },
      largar: () => {
        for (const visita of mudadas)
          if (locais.current.get(visita.postoId) === visita) locais.current.delete(visita.postoId)
      },
    }
  }

  return {
    execucao,
    comoEsta,
    visitaDe: ({ postoId }: ParadaDaRota) => comoEsta().visitas.find(visita => visita.postoId === postoId),
    faltaOPainel: (mudada: ExecucaoVisita) => faltaOPainelFinal(mudada, maisNova.current.veiculos),
    juntarVisitas,
  }
}
