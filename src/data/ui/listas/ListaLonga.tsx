import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'

interface PropsDaLista<T> {
  itens: readonly T[]
  idDe: (item: T) => string
  children: (item: T) => ReactNode
  /** O arranjo dos itens: "grid gap-3 pb-3". O espaço de baixo separa um bloco do seguinte. */
  className?: string
  /** Altura imaginada de um item, até o primeiro bloco ser medido. */
  alturaDoItem?: number
}

/** Divisível por 1, 2, 3, 4 e 6 colunas: só o último bloco pode ter uma fila incompleta. */
const POR_BLOCO = 24

/** Lista de milhares que só desenha o que está perto da tela, em linhas ou em colunas de cartões. */
export function ListaLonga<T>({ itens, idDe, children, className, alturaDoItem = 56 }: PropsDaLista<T>) {
  const caixa = useRef<HTMLDivElement>(null)
  const [alturaDoBloco, setAlturaDoBloco] = useState(alturaDoItem * POR_BLOCO)
  const temBlocoInteiro = itens.length >= POR_BLOCO

  useLayoutEffect(() => {
    const altura = caixa.current?.firstElementChild?.clientHeight
    if (altura && temBlocoInteiro) setAlturaDoBloco(altura)
  }, [temBlocoInteiro])

  const blocos = Array.from({ length: Math.ceil(itens.length / POR_BLOCO) }, (_, i) => i * POR_BLOCO)
  return (
    <div ref={caixa}>
      {blocos.map(inicio => (
        <Bloco key={inicio} altura={alturaDoBloco} className={className} desenhado={inicio === 0}>
          {() =>
            itens.slice(inicio, inicio + POR_BLOCO).map((item, i) => (
              <li key={idDe(item)} aria-setsize={itens.length} aria-posinset={inicio + i + 1} className="min-w-0">
                {children(item)}
              </li>
            ))
          }
        </Bloco>
      ))}
    </div>
  )
}

interface PropsDoBloco {
  altura: number
  className?: string
  desenhado: boolean
  children: () => ReactNode
}

const MARGEM = '900px 0px'

function Bloco({ altura, className, desenhado, children }: PropsDoBloco) {
  const caixa = useRef<HTMLUListElement>(null)
  const medida = useRef(0)
  const [perto, setPerto] = useState(desenhado)

  useLayoutEffect(() => {
    const elemento = caixa.current
    if (!elemento) return
    // A margem da raiz não vale dentro de uma caixa que rola; a da rolagem cobre esse caso.
    const opcoes: IntersectionObserverInit & { scrollMargin: string } = { rootMargin: MARGEM, scrollMargin: MARGEM }
    const observador = new IntersectionObserver(entradas => {
      const aVista = entradas.at(-1)?.isIntersecting ?? false
      // Quem está com o foco dentro do bloco continua de onde parou quando a lista volta.
      if (!aVista && elemento.contains(document.activeElement)) return
      if (!aVista) medida.current = elemento.clientHeight
      setPerto(aVista)
    }, opcoes)
    observador.observe(elemento)
    return () => observador.disconnect()
  }, [])

  return (
    <ul
      ref={caixa}
      className={perto ? className : undefined}
      style={perto ? undefined : { height: medida.current || altura }}
    >
      {perto && children()}
    </ul>
  )
}
