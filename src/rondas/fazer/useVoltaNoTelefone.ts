import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { ExecucaoRonda, PassagemRonda, Ronda } from '../tipos'
import { execucaoCompleta, type Fecho, passagensEmOrdem } from './encerrarExecucao'
import { pontosDaVolta } from './rondaRegra'

/** A volta como este telefone a conhece: a leitura ao vivo, e o que ele fez e ela ainda pode não mostrar. */
export function useVoltaNoTelefone(aoVivo: ExecucaoRonda, ronda: Ronda) {
  const pontos = useMemo(() => pontosDaVolta(aoVivo, ronda), [aoVivo, ronda])
  const [, contarMudanca] = useState(0)
  const locais = useRef(new Map<string, PassagemRonda>())
  const maisNova = useRef(aoVivo)
  useLayoutEffect(() => {
    maisNova.current = aoVivo
  })
  /** Já se mandou fechar daqui. */
  const encerrada = useRef(false)

  const redesenhar = () => contarMudanca(n => n + 1)
  const comoEsta = (): ExecucaoRonda => ({
    ...maisNova.current,
    passagens: passagensEmOrdem([...(maisNova.current.passagens ?? []), ...locais.current.values()]),
  })
  const aberta = () => !encerrada.current && maisNova.current.status === 'em_andamento'

  /** O fecho da volta que este gesto completou. */
  function fecharSeCompleta(): Fecho | null {
    if (!execucaoCompleta(comoEsta(), pontos)) return null
    encerrada.current = true
    return { status: 'concluida', finalizadaEm: agoraEmISO() }
  }

  return {
    pontos,
    comoEsta,
    feitos: () => new Set(comoEsta().passagens.map(({ checkpointId }) => checkpointId)),
    aberta,
    encerrada,
    fecharSeCompleta,
    redesenhar,
    guardar: (passagem: PassagemRonda) => void locais.current.set(passagem.checkpointId, passagem),
    largar: ({ checkpointId }: PassagemRonda) => void locais.current.delete(checkpointId),
  }
}
