/*
 * A money input that keeps whole cents instead of text: what it shows is formatted from
 * `valueCents` at each render, and typing or pasting only reports a new amount to the parent.
 */
import type { ClipboardEvent } from 'react'
import { centavosDoTexto } from '../../calendario/textos'
import { juntarClasses } from '../../texto/basico'
import { formatarCentavosSemMoeda } from '../../texto/dinheiro'
import type { PropsDoControle } from './controle'
import { manterCursor } from './manterCursor'

interface PropsDoCampo extends PropsDoControle {
  valueCents: number | null | undefined
  aoMudar: (centavos: number) => void
  /** Com ela, zero é um valor como os outros, e só o campo apagado fica sem nenhum. */
  aoApagar?: () => void
  /**
   * Only marks the input as invalid; the message is not drawn here.
   */
  error?: string | boolean | null
  placeholder?: string
  disabled?: boolean
  'aria-label'?: string
  className?: string
}

/**
 * Fourteen digits stay well inside the integers a Number holds exactly; further digits are
 * dropped.
 */
const DIGITOS_SEGUROS = 14

/** Os algarismos entram pela direita, como numa maquininha: "1234" são 12,34. */
export const centavosDigitados = (texto: string): number =>
  Number(texto.replace(/\D/g, '').replace(/^0+/, '').slice(0, DIGITOS_SEGUROS))

export function CampoDinheiro({
  valueCents,
  aoMudar,
  aoApagar,
  error,
  placeholder = '0,00',
  className,
  ...resto
}: PropsDoCampo) {
  // Um valor colado vem pronto: "1500" são mil e quinhentos reais, não quinze.
  function aoColar(evento: ClipboardEvent) {
    const colado = evento.clipboardData.getData('text')
    // With no digit in it, the paste follows the browser's normal course.
    if (!/\d/.test(colado)) return
    evento.preventDefault()
    // The sign is dropped, so a negative amount comes in as positive.
    aoMudar(Math.abs(centavosDoTexto(colado)))
  }

  function aoDigitar(texto: string, { inputType }: Partial<InputEvent>) {
    const centavos = centavosDigitados(texto)
    // Tells a typed zero from an erased one. Deleting the last digit of "0,05" leaves "0,0", which
    // has no cents and counts as erased, while typing "0" into an empty field reports zero.
    const apagou = !/\d/.test(texto) || inputType?.startsWith('delete')
    if (aoApagar && !centavos && apagou) aoApagar()
    else aoMudar(centavos)
  }
  // Without `aoApagar` a zero shows the placeholder; with it a zero is written out, and only null
  // or undefined leaves the field empty.
  const temValor = aoApagar ? typeof valueCents === 'number' : !!valueCents

  return (
    <div className={juntarClasses('relative', className)}>
      <span aria-hidden className="pointer-events-none absolute inset-y-0 left-3 flex items-center text-slate-600">
        R$
      </span>
      <input
        aria-invalid={error ? true : undefined}
        {...resto}
        type="text"
        inputMode="numeric"
        autoComplete="off"
        placeholder={placeholder}
        value={temValor ? formatarCentavosSemMoeda(valueCents ?? 0) : ''}
        onChange={({ target, nativeEvent }) => {
          manterCursor(target, true)
          aoDigitar(target.value, nativeEvent as InputEvent)
        }}
        onPaste={aoColar}
        className="campo pl-10 text-right tabular-nums"
      />
    </div>
  )
}
