/*
 * Draws a combobox whose text, open state and suggestions belong to the caller; the only state
 * kept here is the marked position. Typing goes out through aoDigitar, and the arrows or the
 * pointer move the mark over whatever sugestoes comes back. The keyboard is handled on the input,
 * which points at the marked option by an id built the same way in both components. Choosing by
 * Enter or click goes through escolher, which reports the item, focuses the field and then closes.
 */
import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef, useState } from 'react'
import { juntarClasses } from '../../texto/basico'
import type { PropsDoControle } from '../formulario/controle'
import { CaixaDeOpcoes } from '../janelas/CaixaDeOpcoes'
import { ListaFlutuante } from '../janelas/ListaFlutuante'

export interface Sugestao {
  /**
   * Must be unique within sugestoes: it is the React key of the option and what escolhido is
   * compared with.
   */
  id: string
  nome: string
  detalhe?: string
  emNegrito?: boolean
}

interface PropsDoCampo<T extends Sugestao> extends PropsDoControle {
  texto: string
  aoDigitar: (texto: string) => void
  aberta: boolean
  aoAbrir: () => void
  aoFechar: () => void
  sugestoes: readonly T[]
  aoEscolher: (item: T) => void
  /** Enter sem nenhuma sugestão marcada. */
  aoConfirmar?: () => void
  /**
   * Drawn inside the option, so a click on it also chooses the item unless the node stops the
   * event.
   */
  acaoDe?: (item: T) => ReactNode
  /** No lugar do nome e do detalhe. */
  desenhar?: (item: T) => ReactNode
  /**
   * Once defined, even as an empty string, aria-selected follows this id instead of the mark.
   */
  escolhido?: string
  /**
   * Anything but undefined, null included, lets the list appear with no suggestions.
   */
  vazia?: ReactNode
  rotulo?: string
  placeholder?: string
  className?: string
  classeDoCampo?: string
  /** O que fazer quando o foco chega, em vez de abrir a lista. */
  aoFocar?: (campo: HTMLInputElement) => void
  focarAoMontar?: boolean
  /** Com -1, Enter só escolhe depois que as setas andam. */
  marcaInicial?: number
  /** Fica dentro da moldura do campo: a lupa, o botão de limpar. */
  children?: (focar: () => void) => ReactNode
}

/** Campo de texto com uma lista por cima da página; quem o usa diz o que entra na lista. */
export function CampoComLista<T extends Sugestao>({
  texto,
  aoDigitar,
  aberta,
  aoAbrir,
  aoFechar,
  sugestoes,
  aoEscolher,
  aoConfirmar,
  acaoDe,
  desenhar,
  escolhido,
  vazia,
  rotulo,
  placeholder,
  className,
  classeDoCampo = 'campo pr-11 pl-9',
  aoFocar = aoAbrir,
  focarAoMontar,
  marcaInicial = 0,
  children,
  ...resto
}: PropsDoCampo<T>) {
  const idDaLista = useId()
  const moldura = useRef<HTMLDivElement>(null)
  const campo = useRef<HTMLInputElement>(null)
  // A marca vale para o texto em que foi posta: digitou, volta para o começo.
  const [marca, setMarca] = useState<{ texto: string; lugar: number } | null>(null)
  // The upper limit matters when the list shrinks under the same text: a mark at 4 with 3
  // suggestions left becomes 2. An empty list gives -1, or marcaInicial when no mark was set, so
  // sugestoes[marcada] can be undefined and is checked before use.
  const marcada = marca?.texto === texto ? Math.min(marca.lugar, sugestoes.length - 1) : marcaInicial
  const aVista = aberta && (sugestoes.length > 0 || vazia !== undefined)
  const focar = () => campo.current?.focus({ preventScroll: true })

  // Focusing here fires onFocus, so by default the list opens on mount too.
  useLayoutEffect(() => {
    if (focarAoMontar) campo.current?.focus({ preventScroll: true })
  }, [focarAoMontar])

  // The item is undefined when nothing is marked, as with marcaInicial -1 before any arrow; the
  // list then stays open.
  function escolher(item: T | undefined) {
    if (!item) return
    aoEscolher(item)
    // Focus comes before closing because it can fire aoFocar, which opens the list by default; in
    // the other order the list would reopen after a choice.
    focar()
    fechar()
  }

  function fechar() {
    // Without this, reopening with the same text would bring back the old mark.
    setMarca(null)
    aoFechar()
  }

  function mover(passo: number) {
    if (!aberta) aoAbrir()
    // The mark stops at the ends instead of wrapping. With 3 suggestions and marcaInicial 0, down
    // from 2 stays at 2 and up from 0 stays at 0. With marcaInicial -1, up from 0 returns to no
    // mark.
    setMarca({ texto, lugar: Math.max(marcaInicial, Math.min(sugestoes.length - 1, marcada + passo)) })
  }

  function aoTeclar(evento: KeyboardEvent) {
    // While an input method is composing, Enter and the arrows belong to it.
    if (evento.nativeEvent.isComposing) return
    if (evento.key === 'ArrowDown' || evento.key === 'ArrowUp') {
      evento.preventDefault()
      mover(evento.key === 'ArrowDown' ? 1 : -1)
    }
    // The default is kept, so focus still moves to the next control.
    if (evento.key === 'Tab') fechar()
    // The return keeps the same Enter from also reaching the choice below. Without aoConfirmar,
    // Enter on a hidden list keeps its browser default, such as submitting a form.
    if (evento.key === 'Enter' && aoConfirmar && !(aVista && sugestoes[marcada])) {
      evento.preventDefault()
      fechar()
      aoConfirmar()
      return
    }
    if (!aVista) return
    // With suggestions in view but none marked, Enter is still held back, so it neither chooses
    // nor submits.
    if (evento.key === 'Enter' && sugestoes.length > 0) {
      evento.preventDefault()
      escolher(sugestoes[marcada])
    }
    if (evento.key === 'Escape') {
      // Reached only with the list in view: the first Escape closes it, and the next one goes on
      // to the handlers further up.
      evento.stopPropagation()
      fechar()
    }
  }

  return (
    <div ref={moldura} className={juntarClasses('relative min-w-0', className)}>
      <input
        {...resto}
        ref={campo}
        type="text"
        role="combobox"
        autoComplete="off"
        aria-label={rotulo}
        aria-autocomplete="list"
        aria-expanded={aVista}
        aria-controls={aVista ? idDaLista : undefined}
        aria-activedescendant={aVista && sugestoes[marcada] ? `${idDaLista}-${marcada}` : undefined}
        placeholder={placeholder}
        value={texto}
        onChange={evento => aoDigitar(evento.target.value)}
        onFocus={evento => aoFocar(evento.currentTarget)}
        onClick={aoAbrir}
        onKeyDown={aoTeclar}
        className={classeDoCampo}
      />
      {children?.(focar)}
      {aVista && (
        <ListaFlutuante ancora={moldura} aoApertarFora={fechar}>
          <Sugestoes
            key={texto}
            id={idDaLista}
            rotulo={rotulo}
            sugestoes={sugestoes}
            marcada={marcada}
            escolhido={escolhido}
            vazia={vazia}
            acaoDe={acaoDe}
            desenhar={desenhar}
            aoMarcar={lugar => setMarca({ texto, lugar })}
            aoEscolher={escolher}
          />
        </ListaFlutuante>
      )}
    </div>
  )
}

const NomeComDetalhe = ({ nome, detalhe, emNegrito }: Sugestao) => (
  <span className="min-w-0 flex-1">
    <span className={juntarClasses('block truncate', emNegrito && 'font-semibold')}>{nome}</span>
    {detalhe && <span className="block truncate text-xs leading-4 font-normal text-slate-600">{detalhe}</span>}
  </span>
)

interface PropsDasSugestoes<T extends Sugestao> {
  id: string
  rotulo?: string
  sugestoes: readonly T[]
  marcada: number
  escolhido?: string
  vazia?: ReactNode
  acaoDe?: (item: T) => ReactNode
  desenhar?: (item: T) => ReactNode
  aoMarcar: (lugar: number) => void
  aoEscolher: (item: T) => void
}

/**
 * The option ids must keep the form id-lugar, or the field's aria-activedescendant would point at
 * nothing.
 */
const Sugestoes = <T extends Sugestao>({
  id,
  rotulo = 'Sugestões',
  sugestoes,
  marcada,
  escolhido,
  vazia,
  acaoDe,
  desenhar = item => <NomeComDetalhe {...item} />,
  aoMarcar,
  aoEscolher,
}: PropsDasSugestoes<T>) => (
  <CaixaDeOpcoes id={id} rotulo={rotulo} opcoes={sugestoes} marcada={marcada} vazia={vazia}>
    {(item, lugar) => (
      // biome-ignore lint/a11y: o teclado da lista fica no campo, que anuncia a sugestão marcada.
      <div
        key={item.id}
        id={`${id}-${lugar}`}
        role="option"
        aria-selected={escolhido === undefined ? lugar === marcada : item.id === escolhido}
        onPointerMove={() => lugar !== marcada && aoMarcar(lugar)}
        onClick={() => aoEscolher(item)}
        className={juntarClasses(
          'alvo flex cursor-pointer items-center gap-3 rounded-md px-2.5 py-1.5 leading-5',
          lugar === marcada && 'opcao-marcada',
          item.id === escolhido && 'font-medium',
        )}
      >
        {desenhar(item)}
        {acaoDe && <span className="shrink-0 text-xs font-normal text-slate-600">{acaoDe(item)}</span>}
      </div>
    )}
  </CaixaDeOpcoes>
)
