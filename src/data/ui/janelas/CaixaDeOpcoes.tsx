import { type ReactNode, type UIEvent, useLayoutEffect, useRef, useState } from 'react'

const POR_VEZ = 50
const FOLGA = 400

interface PropsDaCaixa<T> {
  id: string
  rotulo: string
  opcoes: readonly T[]
  marcada: number
  /** O que dizer sem opção nenhuma. */
  vazia?: ReactNode
  /** A opção leva o id da caixa, um hífen e o lugar dela. */
  children: (opcao: T, lugar: number) => ReactNode
}

/** As opções de um campo: uma lista de milhares é desenhada aos poucos, e a marcada fica sempre à vista. */
export function CaixaDeOpcoes<T>({ id, rotulo, opcoes, marcada, vazia, children }: PropsDaCaixa<T>) {
  const [desenhadas, setDesenhadas] = useState(POR_VEZ)
  const ate = Math.max(desenhadas, marcada + 20)

  const marcadaAntes = useRef(0)
  useLayoutEffect(() => {
    // Rolar mede a página inteira: só quando a marca anda, e não a cada letra digitada.
    if (marcadaAntes.current !== marcada)
      document.getElementById(`${id}-${marcada}`)?.scrollIntoView({ block: 'nearest' })
    marcadaAntes.current = marcada
  }, [id, marcada])

  const aoRolar = ({ currentTarget: c }: UIEvent) => {
    if (c.scrollTop + c.clientHeight > c.scrollHeight - FOLGA && ate < opcoes.length) setDesenhadas(ate + POR_VEZ)
  }

  return (
    <div
      id={id}
      role="listbox"
      tabIndex={-1}
      aria-label={rotulo}
      onScroll={aoRolar}
      // Apertar uma opção não tira o foco do campo.
      onMouseDown={evento => evento.preventDefault()}
      className="min-h-0 overflow-y-auto overscroll-contain p-1"
    >
      {opcoes.length === 0 && <p className="px-3 py-4 text-center text-slate-600">{vazia}</p>}
      {opcoes.slice(0, ate).map(children)}
    </div>
  )
}
