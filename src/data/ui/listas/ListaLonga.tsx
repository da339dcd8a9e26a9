import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'

interface PropsDaLista<T> {
  itens: readonly T[]
  idDe: (item: T) => string
  children: (item: T) => ReactNode
  /** O arranjo dos itens: "grid gap-3 pb-3". O espaço de baixo separa um bloco do seguinte. */
  className?: string
  /** Altura imaginada de um item, até o primeiro bloco ser medido. */
  alturaDoItem?: number
  /** Quantos se desenham juntos: 12 para cartões grandes. Divisível pelas colunas, para não haver filas incompletas. */
  porBloco?: 12 | 24
}

/** Lista de milhares que só desenha o que está perto da tela, em linhas ou em colunas de cartões. */
export function ListaLonga<T>(props: PropsDaLista<T>) {
  const { itens, idDe, children, className, alturaDoItem = 56, porBloco = 24 } = props
  const caixa = useRef<HTMLDivElement>(null)
  const [alturaDoBloco, setAlturaDoBloco] = useState(alturaDoItem * porBloco)
  const temBlocoInteiro = itens.length >= porBloco

  useLayoutEffect(() => {
    const altura = caixa.current?.firstElementChild?.clientHeight
    if (altura && temBlocoInteiro) setAlturaDoBloco(altura)
  }, [temBlocoInteiro])

  const blocos = Array.from({ length: Math.ceil(itens.length / porBloco) }, (_, i) => i * porBloco)
  return (
    <div ref={caixa} data-lista>
      {blocos.map(inicio => (
        <Bloco key={inicio} altura={alturaDoBloco} className={className} desenhado={inicio === 0}>
          {() =>
            itens.slice(inicio, inicio + porBloco).map((item, i) => (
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

const MARGEM = '600px 0px'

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
