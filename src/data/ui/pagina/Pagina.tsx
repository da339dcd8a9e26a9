import { createContext, type ReactNode, use, useEffect, useRef } from 'react'
import { juntarClasses } from '../../texto/basico'
import { textoDoNo } from '../textoDoNo'

interface ComClasse {
  children?: ReactNode
  className?: string
}

export const Pagina = ({ children }: { children?: ReactNode }) => (
  <div className="mx-auto flex w-full max-w-[96rem] flex-col gap-3 p-4 sm:px-6">{children}</div>
)

/** O nome da tela, que a moldura do sistema já mostra no alto. */
export const TituloDaTela = createContext('')

/** Com o título da página à vista, a barra do alto não o repete no computador, e a busca fica com o lugar dele. */
function useTituloAVista() {
  const titulo = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    const area = titulo.current?.closest('main')
    if (!area) return
    const marcar = (aVista = false) => area.toggleAttribute('data-titulo-a-vista', aVista)
    const observador = new IntersectionObserver(entradas => marcar(entradas.at(-1)?.isIntersecting))
    observador.observe(titulo.current!)
    return () => {
      observador.disconnect()
      marcar()
    }
  }, [])
  return titulo
}

interface PropsDoTitulo {
  /** Sem ele, vale o nome que a tela tem no menu. */
  titulo?: ReactNode
  subtitulo?: ReactNode
  acoes?: ReactNode
}

export function TituloDaPagina({ titulo, subtitulo, acoes }: PropsDoTitulo) {
  const daTela = use(TituloDaTela)
  const noAlto = useTituloAVista()
  // No celular o nome repetido tomaria o lugar da primeira linha da lista; quem ouve a tela continua a tê-lo.
  const repetido = titulo === undefined || textoDoNo(titulo).trim() === daTela
  const soParaOuvir = repetido && 'max-sm:sr-only'
  return (
    <div
      className={juntarClasses(
        'flex flex-wrap items-start justify-between gap-x-6 gap-y-3',
        // Fora da fila, o que não se vê não deixa nela um vão.
        !subtitulo && !acoes && soParaOuvir,
      )}
    >
      {/* O subtítulo quebra a linha antes de empurrar os botões para baixo. */}
      <div
        className={juntarClasses(
          'min-w-0 sm:flex-1',
          subtitulo ? 'sm:basis-80' : 'sm:basis-auto',
          (!subtitulo && soParaOuvir) || 'max-sm:w-full',
        )}
      >
        <h2
          ref={noAlto}
          className={juntarClasses('text-xl font-semibold tracking-tight text-balance text-slate-900', soParaOuvir)}
        >
          {titulo ?? daTela}
        </h2>
        {subtitulo && <p className="mt-0.5 max-w-3xl text-sm text-slate-600 max-sm:line-clamp-3">{subtitulo}</p>}
      </div>
      {acoes && <div className="flex max-w-full flex-wrap items-center gap-2">{acoes}</div>}
    </div>
  )
}

export const SecaoDaPagina = ({ children, className }: ComClasse) => (
  <section className={juntarClasses('cartao sm:p-5', className)}>{children}</section>
)

/** Moldura sem recuo: para tabelas e listas que vão até a borda. */
export const Painel = ({ children, className }: ComClasse) => (
  <div className={juntarClasses('cartao p-0', className)}>{children}</div>
)

interface PropsDoCasco {
  abas?: ReactNode
  descricao?: ReactNode
  acoes?: ReactNode
  children?: ReactNode
}

export const CascoDoPonto = ({ abas, descricao, acoes, children }: PropsDoCasco) => (
  <div data-casco-do-ponto className="flex flex-col gap-4">
    {abas}
    {(descricao || acoes) && (
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2">
        <div className="min-w-0 max-w-3xl text-sm text-slate-600">{descricao}</div>
        {acoes && <div className="flex flex-wrap items-center gap-2">{acoes}</div>}
      </div>
    )}
    {children}
  </div>
)
