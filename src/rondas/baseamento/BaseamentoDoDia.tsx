/*
 * Shows the base-post windows of one day that have already begun. The round, its executions and
 * the clock go through noitesDaRonda, each summary with time already run becomes one
 * LinhaDoBaseamento, and the justifications are dealt out among those lines by their instant.
 */
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmMs, paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { ExecucaoRonda, JustificativaNaBase } from '../tipos'
import { LinhaDoBaseamento } from './LinhaDoBaseamento'
import { noitesDaRonda, type ProgramaDaBase } from './noitesDaRonda'

interface Props {
  ronda: ProgramaDaBase
  /** As que tocam o dia, também as que começaram na véspera. */
  execucoes: readonly ExecucaoRonda[]
  dataISO: Dia
  agoraMs?: number
  compacto?: boolean
  justificativas?: readonly JustificativaNaBase[]
  mostrarMeta?: boolean
  mostrarTitulo?: boolean
}

const NENHUMA: readonly JustificativaNaBase[] = []

/** Um dia de ponto base, janela por janela; nada, enquanto nenhuma começou. */
export function BaseamentoDoDia({
  ronda,
  execucoes,
  dataISO,
  agoraMs,
  compacto = false,
  justificativas = NENHUMA,
  mostrarMeta = true,
  mostrarTitulo = true,
}: Props) {
  // Without agoraMs the clock is read only when the memo runs again, so a caller that wants the
  // windows to advance must pass a new agoraMs.
  const comecadas = useMemo(
    () =>
      noitesDaRonda(ronda, [dataISO], execucoes, agoraMs ?? agoraEmMs())
        .map(({ x }) => x)
        .filter(({ minutos }) => minutos > 0),
    [ronda, execucoes, dataISO, agoraMs],
  )
  if (!comecadas.length) return null
  return (
    <section aria-label={`Ponto base em ${diaBr(dataISO)}`} className="flex flex-col gap-2">
      {mostrarTitulo && <h4 className="text-xs font-semibold text-slate-600">Ponto base em {diaBr(dataISO)}</h4>}
      <ul className="flex flex-col gap-4">
        {comecadas.map(resumo => (
          <LinhaDoBaseamento
            key={resumo.janela.id}
            resumo={resumo}
            compacto={compacto}
            mostrarMeta={mostrarMeta}
            justificativas={justificativas.filter(({ em }) => {
              const ms = paraMs(em)
              // Both ends count, so one written at the exact instant where two windows meet
              // appears under both. An em that paraMs cannot read matches no window.
              return ms !== null && ms >= resumo.deMs && ms <= resumo.ateMs
            })}
          />
        ))}
      </ul>
    </section>
  )
}
