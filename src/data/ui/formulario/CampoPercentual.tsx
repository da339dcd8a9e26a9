/*
 * Shows a percentage that can be edited as free text. While someone types, the raw text lives here
 * and each readable version of it goes to the parent as a number; on leaving the field, readable
 * text gives way to the formatted `value`. Unreadable or out-of-range text stays on screen with
 * its error, and the parent keeps the last number it received.
 */
import { type ComponentProps, useId, useState } from 'react'
import { comVirgula, decimal4 } from '../../texto/numeros'
import { useCampoSemValor } from './camposSemValor'
import { descritoPor } from './controle'

interface Props extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'ref' | 'className'> {
  value: number
  /** Só recebe um número de 0 a 100; o campo vazio vale zero. */
  aoMudar: (pct: number) => void
}

function lerPercentual(texto: string): number | null {
  // Half-typed decimals count as numbers: "12," is read as "12", ",5" as "0,5" and a lone "," as
  // "0".
  const ppm = texto.trim() ? decimal4(texto.trim().replace(/[.,]$/, '').replace(/^[.,]/, '0,') || '0') : 0
  // The scale is 10,000 per point, so 12.5% arrives as 125,000 and 100% is the limit of 1,000,000.
  return ppm === null || ppm > 1_000_000 ? null : ppm / 10_000
}

export function CampoPercentual({ value, aoMudar, ...resto }: Props) {
  const idDoErro = useId()
  // Null means nobody is typing and the field shows `value`; an empty string is typed text and
  // reads as zero.
  const [digitado, setDigitado] = useState<string | null>(null)
  const invalido = digitado !== null && lerPercentual(digitado) === null
  const { atributos } = useCampoSemValor(invalido)
  return (
    <div>
      <div className="relative">
        <input
          inputMode="decimal"
          autoComplete="off"
          {...resto}
          {...atributos}
          aria-invalid={invalido || resto['aria-invalid']}
          aria-describedby={descritoPor(invalido && idDoErro, resto['aria-describedby'])}
          className="campo pr-8 text-right tabular-nums"
          value={digitado ?? comVirgula(value)}
          onChange={({ target }) => {
            const pct = lerPercentual(target.value)
            setDigitado(target.value)
            if (pct !== null) aoMudar(pct)
          }}
          onBlur={() => !invalido && setDigitado(null)}
        />
        <span aria-hidden className="absolute inset-y-0 right-3 flex items-center text-sm text-slate-500">
          %
        </span>
      </div>
      {invalido && (
        <p id={idDoErro} role="alert" className="mt-1 text-xs text-red-700">
          Digite um número de 0 a 100.
        </p>
      )}
    </div>
  )
}
