/*
 * Edits one colour through a native picker, a typed code, the company's own colours or a fixed
 * palette. The parent owns the value; the only state here is the text being typed. Colours go up
 * in capitals, and null goes up when the person returns to the ready theme's colour.
 */
import { RotateCcw } from 'lucide-react'
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { ehCorDaMarca } from '@/data/ui/cor'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'

/**
 * Written in capitals because the selected swatch is found by plain comparison with valor, which
 * this field also reports in capitals.
 */
const SUGERIDAS = [
  '#1D4ED8',
  '#0B2545',
  '#4F46E5',
  '#2DD4BF',
  '#0891B2',
  '#059669',
  '#CA8A04',
  '#EA580C',
  '#DC2626',
  '#DB2777',
  '#7C3AED',
  '#0C0A09',
  '#FFFFFF',
  '#F3F5F8',
]

interface Props {
  rotulo: string
  /**
   * Goes straight to the native colour input, which accepts only "#" followed by six hexadecimal
   * digits.
   */
  valor: string
  /** A do tema pronto. */
  padrao: string
  /**
   * The label is also the React key of its button, so it cannot repeat.
   */
  daMarca: readonly { rotulo: string; cor: string }[]
  /** Nula: volta à do tema pronto. */
  aoMudar: (cor: string | null) => void
}

export function CampoDeCor({ rotulo, valor, padrao, daMarca, aoMudar }: Props) {
  // Null while nobody is typing, and the field shows valor. An incomplete code such as "#1D4"
  // stays here without reaching the parent, and leaving the field discards it.
  const [digitando, setDigitando] = useState<string | null>(null)
  // Used by the picker, the buttons and the reset. Clearing the typed text first lets the field
  // show the chosen colour instead of an old draft. '#1d4ed8' from the picker goes up as '#1D4ED8'
  // and so lights its swatch; null passes through unchanged.
  const escolher = (cor: string | null) => {
    setDigitando(null)
    aoMudar(cor?.toUpperCase() ?? null)
  }
  // Typing calls aoMudar directly and not escolher, which would clear the text under the cursor.
  // The return button appears only while valor differs from padrao.
  return (
    <fieldset className="flex min-w-0 flex-col gap-2">
      <legend className="mb-1 text-sm font-medium text-slate-700">{rotulo}</legend>
      <div className="flex flex-wrap items-center gap-2">
        <input
          type="color"
          aria-label={`${rotulo}: escolher cor`}
          value={valor}
          onChange={({ target }) => escolher(target.value)}
          className="alvo-quadrado shrink-0 cursor-pointer rounded-md border border-slate-300 bg-white p-1"
        />
        <CampoTexto
          aria-label={`${rotulo}: código da cor`}
          value={digitando ?? valor}
          maxLength={7}
          spellCheck={false}
          autoComplete="off"
          className="max-w-28 font-mono"
          onBlur={() => setDigitando(null)}
          aoMudar={texto => {
            setDigitando(texto)
            if (ehCorDaMarca(texto)) aoMudar(texto.toUpperCase())
          }}
        />
        {daMarca.map(({ rotulo: nome, cor }) => (
          <Botao
            key={nome}
            variante="escritorio"
            aria-label={`${rotulo}: cor ${cor.toUpperCase()}`}
            icone={<span aria-hidden className="size-3.5 rounded-full border" style={{ background: cor }} />}
            onClick={() => escolher(cor)}
          >
            {nome}
          </Botao>
        ))}
      </div>
      <div className="flex flex-wrap items-center gap-1.5">
        {SUGERIDAS.map(cor => (
          <button
            key={cor}
            type="button"
            aria-label={`${rotulo}: cor ${cor}`}
            aria-pressed={cor === valor}
            onClick={() => escolher(cor)}
            style={{ background: cor }}
            className={juntarClasses(
              'size-7 rounded-full border border-slate-300',
              cor === valor && 'ring-2 ring-marca-600 ring-offset-2',
            )}
          />
        ))}
        {valor !== padrao && (
          <Botao variante="fantasma" icone={<RotateCcw aria-hidden size={14} />} onClick={() => escolher(null)}>
            voltar à do modelo pronto
          </Botao>
        )}
      </div>
    </fieldset>
  )
}
