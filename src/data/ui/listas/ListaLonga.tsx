import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'

interface PropsDaLista<T> {
  itens: readonly T[]
  idDe: (item: T) => string
  children: (item: T) => ReactNode
  /** O arranjo dos itens: "grid gap-3 pb-3". O espaço de baixo separa um bloco do seguinte. */
  className?: string
  /** Altura imaginada de um item, até o primeiro bloco ser medido. */
  alturaDoItem?: number
  /** Quantos se desenham juntos: menos, para cartões grandes. Divisível pelas colunas, para não haver filas incompletas. */
  porBloco?: 6 | 12 | 24
  /** De quem procura: enquanto se digita, só se desenha o que está à vista, e o resto espera a pausa. */
  digitando?: boolean
}

/** Cada grupo longe da tela é uma caixa vazia: a uma tecla da busca, a lista muda dezenas de caixas, e não centenas. */
const BLOCOS_POR_GRUPO = 20

const comecosDe = (de: number, ate: number, passo: number) =>
  Array.from({ length: Math.ceil((ate - de) / passo) }, (_, i) => de + i * passo)

/** Lista de milhares que só desenha o que está perto da tela, em linhas ou em colunas de cartões. */
export function ListaLonga<T>(props: PropsDaLista<T>) {
  const { itens, idDe, children, className, alturaDoItem = 56, porBloco = 24, digitando } = props
  const caixa = useRef<HTMLDivElement>(null)
  const [alturaDoBloco, setAlturaDoBloco] = useState(alturaDoItem * porBloco)
  const temBlocoInteiro = itens.length >= porBloco

  useLayoutEffect(() => {
    const altura = caixa.current?.querySelector('ul')?.clientHeight
    if (altura && temBlocoInteiro) setAlturaDoBloco(altura)
  }, [temBlocoInteiro])

  const porGrupo = porBloco * BLOCOS_POR_GRUPO
  const blocosDe = (grupo: number) => comecosDe(grupo, Math.min(grupo + porGrupo, itens.length), porBloco)
  return (
    <div ref={caixa} data-lista>
      {comecosDe(0, itens.length, porGrupo).map(grupo => (
        <PertoDaTela
          key={grupo}
          como="div"
          altura={alturaDoBloco * blocosDe(grupo).length}
          margem={MARGEM_DO_GRUPO}
          desenhado={grupo === 0}
        >
          {() =>
            blocosDe(grupo).map(inicio => (
              <PertoDaTela
                key={inicio}
                como="ul"
                altura={alturaDoBloco}
                margem={MARGEM_DO_BLOCO}
                className={className}
                desenhado={inicio === 0}
                soAVista={digitando}
              >
                {() =>
                  itens.slice(inicio, inicio + porBloco).map((item, i) => (
                    <li key={idDe(item)} aria-setsize={itens.length} aria-posinset={inicio + i + 1} className="min-w-0">
                      {children(item)}
                    </li>
                  ))
                }
              </PertoDaTela>
            ))
          }
        </PertoDaTela>
      ))}
    </div>
  )
}

interface PropsDaCaixa {
  como: 'div' | 'ul'
  altura: number
  margem: string
  className?: string
  desenhado: boolean
  soAVista?: boolean
  children: () => ReactNode
}

const MARGEM_DO_BLOCO = '600px 0px'
/** Maior: quando a tela chega aos blocos, o grupo deles já está aberto. */
const MARGEM_DO_GRUPO = '1800px 0px'

function PertoDaTela({ como: Caixa, altura, margem, className, desenhado, soAVista, children }: PropsDaCaixa) {
  const caixa = useRef<HTMLDivElement & HTMLUListElement>(null)
  const medida = useRef(0)
  const [perto, setPerto] = useState(desenhado)
  const [aVista, setAVista] = useState(desenhado)
  const distingue = soAVista !== undefined

  useLayoutEffect(() => {
    const elemento = caixa.current
    if (!elemento) return
    // A margem da raiz não vale dentro de uma caixa que rola; a da rolagem cobre esse caso.
    const opcoes: IntersectionObserverInit & { scrollMargin: string } = { rootMargin: margem, scrollMargin: margem }
    const observador = new IntersectionObserver(entradas => {
      const chegou = entradas.at(-1)?.isIntersecting ?? false
      // Quem está com o foco dentro do bloco continua de onde parou quando a lista volta.
      if (!chegou && elemento.contains(document.activeElement)) return
      if (!chegou) medida.current = elemento.clientHeight
      setPerto(chegou)
    }, opcoes)
    observador.observe(elemento)
    return () => observador.disconnect()
  }, [margem])

  useEffect(() => {
    if (!distingue || !caixa.current) return
    const observador = new IntersectionObserver(entradas => setAVista(entradas.at(-1)?.isIntersecting ?? false))
    observador.observe(caixa.current)
    return () => observador.disconnect()
  }, [distingue])

  const aberta = perto && (aVista || !soAVista)
  return (
    <Caixa
      ref={caixa}
      className={aberta ? className : undefined}
      style={aberta ? undefined : { height: medida.current || altura }}
    >
      {aberta && children()}
    </Caixa>
  )
}
