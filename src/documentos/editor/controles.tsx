/*
 * Form controls for the editor: a number field, a slider, a colour picker and a choice among
 * segments. The value belongs to the caller: it comes in through valor, and changes go out through
 * aoMudar. Numero alone keeps something of its own, the raw text being typed, so that a
 * half-written number can stay on screen. The two numeric controls work in stored units and divide
 * by vezes only to show them.
 */
import { type ReactNode, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { comVirgula } from '@/data/texto/numeros'
import { ehCorDaMarca } from '@/data/ui/cor'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'

interface PropsDoControle<V> {
  rotulo: string
  valor: V
  aoMudar: (valor: V) => void
}

/**
 * minimo, maximo and passo are in stored units, like valor: with vezes 10, a maximo of 500 is
 * shown as 50.
 */
interface PropsDoNumero extends PropsDoControle<number> {
  minimo: number
  maximo: number
  passo?: number
  /** Quantas vezes o valor guardado é maior que o que se mostra: 10 para décimos. */
  vezes?: number
  sufixo?: string
  disabled?: boolean
}

/** O número só muda quando o que se digitou serve; ao sair, o que passou do limite volta a ele. */
export function Numero({
  rotulo,
  valor,
  aoMudar,
  minimo,
  maximo,
  passo = 1,
  vezes = 1,
  sufixo,
  disabled,
}: PropsDoNumero) {
  // Null means that nobody is typing, and the field shows valor; a text, even an empty one, takes
  // its place until the field loses focus.
  const [digitado, setDigitado] = useState<string | null>(null)
  // Turns the text into a stored value within the limits: "2.54" with vezes 10 gives 25. Blank
  // text has to be tested apart, because Number('') is 0 and would pass as a number.
  const guardar = (texto: string) => {
    const novo = Math.round(Number(texto) * vezes)
    if (texto.trim() && Number.isFinite(novo)) return Math.min(maximo, Math.max(minimo, novo))
    return null
  }
  return (
    <CampoForm label={sufixo ? `${rotulo} (${sufixo})` : rotulo}>
      <CampoTexto
        type="number"
        step={passo / vezes}
        min={minimo / vezes}
        max={maximo / vezes}
        disabled={disabled}
        value={digitado ?? String(valor / vezes)}
        aoMudar={texto => {
          setDigitado(texto)
          const novo = guardar(texto)
          // Passes the value on only if the limits did not alter it. With vezes 10 and maximo 500,
          // "60" gives 600, which is cut to 500, so nothing is sent while the person is still
          // typing.
          if (novo !== null && novo === Math.round(Number(texto) * vezes)) aoMudar(novo)
        }}
        onBlur={() => {
          // On leaving, the value cut to the limits is accepted, so that "60" becomes 500. Blank
          // or unreadable text changes nothing, and clearing digitado brings valor back to the
          // field.
          const novo = digitado === null ? null : guardar(digitado)
          if (novo !== null && novo !== valor) aoMudar(novo)
          setDigitado(null)
        }}
      />
    </CampoForm>
  )
}

/**
 * The range input runs directly in stored units, so what it reports needs no conversion; only the
 * label is divided.
 */
export const Deslizante = ({
  rotulo,
  valor,
  aoMudar,
  minimo,
  maximo,
  passo = 1,
  vezes = 1,
  sufixo = '',
}: PropsDoNumero) => (
  <CampoForm label={`${rotulo}: ${comVirgula(valor / vezes)}${sufixo}`}>
    <input
      type="range"
      min={minimo}
      max={maximo}
      step={passo}
      value={valor}
      onChange={({ target }) => aoMudar(Number(target.value))}
      className="alvo w-full accent-marca-600"
    />
  </CampoForm>
)

/**
 * semCor can be given only where V admits null: for string | null the conditional type yields
 * boolean, for plain string it yields never.
 */
interface PropsDaCor<V extends string | null> extends PropsDoControle<V> {
  /** A cor que "marca" quer dizer neste desenho; sem ela, não se oferece. */
  corDaMarca?: string
  /** Deixa ficar sem cor nenhuma. */
  semCor?: V extends null ? boolean : never
}

const PASTILHA = 'alvo rounded-md border px-2.5 text-xs font-medium'
const marcada = (sim: boolean) =>
  juntarClasses(PASTILHA, sim ? 'border-marca-600 bg-marca-50 text-marca-800' : 'border-slate-300 text-slate-700')

export function Cor<V extends string | null>({ rotulo, valor, aoMudar, corDaMarca, semCor }: PropsDaCor<V>) {
  // The word 'marca' is what gets stored, and it is turned into a colour only to be shown. With no
  // usable colour the picker shows white, and valor stays as it was.
  const mostrada = valor === 'marca' ? corDaMarca : valor
  return (
    <GrupoForm label={rotulo}>
      <div className="flex flex-wrap items-center gap-1.5">
        <input
          type="color"
          aria-label={`${rotulo}: escolher a cor`}
          value={ehCorDaMarca(mostrada) ? mostrada : '#ffffff'}
          onChange={({ target }) => aoMudar(target.value as V)}
          className="alvo-quadrado cursor-pointer rounded-md border border-slate-300 bg-white p-1"
        />
        {corDaMarca && (
          <button
            type="button"
            aria-pressed={valor === 'marca'}
            onClick={() => aoMudar('marca' as V)}
            className={marcada(valor === 'marca')}
          >
            Cor da marca
          </button>
        )}
        {semCor && (
          <button
            type="button"
            aria-pressed={valor === null}
            onClick={() => aoMudar(null as V)}
            className={marcada(valor === null)}
          >
            Sem cor
          </button>
        )}
      </div>
    </GrupoForm>
  )
}

interface PropsDaEscolha<V extends string> extends PropsDoControle<V> {
  opcoes: Opcoes<V, ReactNode>
}

export const Escolha = <V extends string>({ rotulo, valor, aoMudar, opcoes }: PropsDaEscolha<V>) => (
  <GrupoForm label={rotulo}>
    <Segmentos rotulo={rotulo} valor={valor} opcoes={opcoes} aoMudar={aoMudar} />
  </GrupoForm>
)

/**
 * "as const" keeps the three values as literal types, so they can serve as a union and not as
 * plain string.
 */
export const ALINHAMENTOS = [
  { valor: 'esquerda', rotulo: 'À esquerda' },
  { valor: 'centro', rotulo: 'No centro' },
  { valor: 'direita', rotulo: 'À direita' },
] as const
