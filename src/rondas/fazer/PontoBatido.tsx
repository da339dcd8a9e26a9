/*
 * Covers the whole screen to confirm a point just marked, with its title, detail and time. It is a
 * single button, so a tap anywhere calls aoFechar.
 */
import { CircleCheckBig } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { horaDoInstante } from '@/data/calendario/fuso'
import { useCamada, useFocoDeVolta } from '@/data/ui/janelas/camadas'
import type { Batido } from './useVoltaNaRua'

interface Props {
  batido: Batido
  aoFechar: () => void
}

/**
 * Rendered straight into the body, so no ancestor's overflow or transform can clip or shift the
 * fixed button.
 */
export const PontoBatido = (props: Props) => createPortal(<TelaCheia {...props} />, document.body)

/** Vê-se de longe, com o telefone na mão e a andar. */
function TelaCheia({ batido: { titulo, detalhe, em }, aoFechar }: Props) {
  const botao = useRef<HTMLButtonElement>(null)
  useCamada(botao, aoFechar)
  useFocoDeVolta()
  // With the focus on it from the start, Enter or Space closes it as well.
  useEffect(() => botao.current?.focus(), [])
  return (
    <button
      ref={botao}
      type="button"
      onClick={aoFechar}
      className="camada-janela fixed inset-0 flex flex-col items-center justify-center gap-3 bg-emerald-700 p-6 text-center text-white"
    >
      <CircleCheckBig aria-hidden size={72} />
      <span className="text-2xl font-semibold">{titulo}</span>
      <span className="text-xl text-balance">{detalhe}</span>
      <span className="text-4xl font-semibold tabular-nums">{horaDoInstante(em)}</span>
      <span className="mt-6 text-sm">Toque para continuar</span>
    </button>
  )
}
