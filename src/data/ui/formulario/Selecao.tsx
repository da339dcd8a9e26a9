/*
 * Replaces the browser's select with a button and a floating list that can be searched. Options
 * from `vazio`, `opcoes` and `children` become one list, which is sorted and filtered only while
 * open. `lista` holds the whole open state, and null means closed. The focus stays on the button
 * or in the search field while `marcada` moves through the options, so both share the same key and
 * blur handlers. Mouse and keyboard choices end in `escolher`, which closes the list and then
 * tells the parent.
 */
import { Check, ChevronDown, Search } from 'lucide-react'
import {
  type FocusEvent,
  Fragment,
  type KeyboardEvent,
  type ReactNode,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { temDedo } from '../../aparelho/temDedo'
import { juntarClasses } from '../../texto/basico'
import { CaixaDeOpcoes } from '../janelas/CaixaDeOpcoes'
import { ListaFlutuante } from '../janelas/ListaFlutuante'
import type { Opcoes } from '../listas/opcoes'
import {
  criaRegistro,
  filtrarOpcoes,
  lerOpcoes,
  type Opcao,
  type Ordenar,
  opcoesDe,
  ordenarOpcoesNoGrupo,
} from './opcoes'

/** A mesma forma que um <select> entrega, para a tela ler `evento.target.value`. */
export interface EventoDaSelecao {
  target: { value: string; name?: string }
}

type Atributos = { [nome: `data-${string}` | `aria-${string}`]: string | number | boolean | undefined }

export interface PropsDaSelecao<V extends string = string, Vazio = string | undefined> extends Atributos {
  /**
   * `opcoes` and `children` can be used together; the ones from `children` come after.
   */
  opcoes?: Opcoes<V>
  /** O que se lê quando nada está escolhido; sem isto, não se pode voltar a "nada". */
  vazio?: Vazio
  /** O que dizer a quem abre a lista antes de haver o que escolher: onde se cadastra o primeiro. */
  semOpcoes?: ReactNode
  /**
   * The empty string is part of the type only when `vazio` is a string, since only then is there
   * an empty entry to pick. `NoInfer` keeps the callback from widening `V`, which has to come from
   * the options.
   */
  aoEscolher?: (valor: NoInfer<V | (Vazio extends string ? '' : never)>) => void
  value?: string | number | null
  defaultValue?: string | number
  onChange?: (evento: EventoDaSelecao) => void
  onBlur?: (evento: object) => void
  disabled?: boolean
  required?: boolean
  name?: string
  id?: string
  title?: string
  ordenar?: Ordenar
  buscar?: boolean
  /**
   * Long labels wrap instead of being cut; when they are cut, the full label goes into the
   * `title`.
   */
  quebrar?: boolean
  className?: string
  /** As opções que a lista não sabe dizer, como <option> e <optgroup>. */
  children?: ReactNode
}

/**
 * The search and the marked position live and die together: closing discards both, so the list
 * reopens without the old search.
 */
interface ListaAberta {
  busca: string
  /** Vazia até as setas andarem: vale a escolhida ou a melhor da busca. */
  marcada?: number
}

/** Com mais opções do que isto, a lista abre com busca quando a tela não diz nada. */
const OPCOES_SEM_BUSCA = 8

/**
 * The button receives these before its own attributes, so a caller can add `aria-invalid` but
 * cannot override `aria-expanded`.
 */
const soAtributos = (props: object): Atributos =>
  Object.fromEntries(Object.entries(props).filter(([nome]) => /^(data|aria)-/.test(nome)))

export function SelecaoComBusca<V extends string = string, Vazio = undefined>({
  opcoes: oferecidas,
  vazio,
  semOpcoes = 'Ainda não há o que escolher.',
  aoEscolher,
  value,
  defaultValue = '',
  onChange,
  onBlur,
  disabled,
  required,
  name,
  id,
  title,
  ordenar = false,
  buscar,
  quebrar,
  className,
  children,
  ...resto
}: PropsDaSelecao<V, Vazio>) {
  const idDaLista = useId()
  const botao = useRef<HTMLButtonElement>(null)
  const painel = useRef<HTMLDivElement>(null)
  const campoDaBusca = useRef<HTMLInputElement>(null)
  const [escolhidoAqui, setEscolhidoAqui] = useState(String(defaultValue))
  const [lista, setLista] = useState<ListaAberta | null>(null)

  // Undefined leaves the choice to this component, starting from `defaultValue`. Null means the
  // parent controls it and nothing is chosen, which becomes the empty string. Numbers become text,
  // because options are compared as strings.
  const valor = value === undefined ? escolhidoAqui : String(value ?? '')
  const aberta = lista !== null
  const lidas = useMemo(
    () => [
      ...(typeof vazio === 'string' ? [{ valor: '', rotulo: vazio, desativada: false }] : []),
      ...(oferecidas ? opcoesDe(oferecidas) : []),
      ...lerOpcoes(children),
    ],
    [vazio, oferecidas, children],
  )
  // Só com a lista aberta: ordenar milhares de nomes a cada tecla de outro campo travaria o formulário.
  const opcoes = useMemo(
    () => (aberta && ordenar ? ordenarOpcoesNoGrupo(lidas, ordenar) : lidas),
    [aberta, lidas, ordenar],
  )
  const busca = lista?.busca ?? ''
  const visiveis = useMemo(() => (aberta ? filtrarOpcoes(opcoes, busca) : []), [aberta, opcoes, busca])
  // A position moved by the arrows wins. Typing in the search drops it, so the mark goes back to
  // the best result of the new text.
  const marcada = lista?.marcada ?? lugarDeInicio(visiveis, busca, valor)
  // A value that matches no option leaves this undefined, and the button reads "Selecione…".
  const escolhida = opcoes.find(opcao => opcao.valor === valor)
  // The empty entry counts too: eight options open without a search, but eight plus `vazio` make
  // nine and get one. An explicit `buscar`, even false, wins over the count.
  const comBusca = buscar ?? opcoes.length > OPCOES_SEM_BUSCA
  // True when the only entries are empty ones: the list is not blank, so its own empty message
  // would not appear, and the hint is shown below the entry instead.
  const soOVazio = opcoes.length > 0 && opcoes.every(opcao => !opcao.valor)

  useLayoutEffect(() => {
    // No celular o teclado cobriria a lista: lá a busca espera o toque.
    if (!aberta || !campoDaBusca.current || temDedo()) return
    // A list opened by typing a letter already has that letter in the search; with the cursor at
    // the end, the next one goes after it.
    const fim = campoDaBusca.current.value.length
    campoDaBusca.current.focus({ preventScroll: true })
    campoDaBusca.current.setSelectionRange(fim, fim)
  }, [aberta])

  const abrir = (inicio = '') => setLista({ busca: inicio })

  function fechar() {
    // Antes de a lista sumir: o foco que estava na busca dela voltaria para o começo da página.
    if (painel.current?.contains(document.activeElement)) botao.current?.focus({ preventScroll: true })
    setLista(null)
  }

  // The single way to choose, for click, Enter and space. A disabled option, or no option at all
  // when the search finds nothing, leaves the list open. Picking the current value again just
  // closes it, without telling the parent of a change that did not happen.
  function escolher(opcao: Opcao | undefined) {
    if (!opcao || opcao.desativada) return
    fechar()
    if (opcao.valor === valor) return
    // Stored even when the parent controls the value, where it has no effect on what is shown.
    setEscolhidoAqui(opcao.valor)
    onChange?.({ target: { value: opcao.valor, name } })
    aoEscolher?.(opcao.valor as V)
  }

  function aoTeclarFechada(evento: KeyboardEvent) {
    // A single character typed without Ctrl, Meta or Alt, so shortcuts such as Ctrl+C still reach
    // the browser. Space is left out because it opens the list without a search.
    const letra = evento.key.length === 1 && evento.key !== ' ' && !evento.ctrlKey && !evento.metaKey && !evento.altKey
    if (['ArrowDown', 'ArrowUp', 'Enter', ' '].includes(evento.key)) abrir()
    else if (letra && comBusca) abrir(evento.key)
    else return
    // Without this, Enter would also click the button and close what it had just opened, the
    // arrows could scroll the page, and the first letter could enter the search twice.
    evento.preventDefault()
  }

  function aoTeclarAberta(evento: KeyboardEvent) {
    const mover = (lugar: number) => {
      evento.preventDefault()
      // Stops at both ends: with 5 options and the mark at 3, PageDown asks for 11 and gets 4.
      // With no options it gives 0, which points to nothing and is ignored when choosing.
      setLista({ busca, marcada: Math.max(0, Math.min(visiveis.length - 1, lugar)) })
    }
    const escolherMarcada = () => {
      evento.preventDefault()
      escolher(visiveis[marcada])
    }
    // Tab is not prevented: `fechar` first returns the focus to the button, and the browser then
    // moves on from there to the next field.
    const acoes: Record<string, () => void> = {
      ArrowDown: () => mover(marcada + 1),
      ArrowUp: () => mover(marcada - 1),
      PageDown: () => mover(marcada + 8),
      PageUp: () => mover(marcada - 8),
      Enter: escolherMarcada,
      Tab: fechar,
      Escape: () => {
        // Keeps the key from handlers further out, so that Escape closes the list and not also
        // what surrounds it.
        evento.stopPropagation()
        fechar()
      },
    }
    // With the focus on the button, space chooses; in the search field it has to remain a
    // character that can be typed.
    if (evento.target === botao.current) acoes[' '] = escolherMarcada
    acoes[evento.key]?.()
  }

  const aoTeclar = (evento: KeyboardEvent) => (aberta ? aoTeclarAberta(evento) : aoTeclarFechada(evento))

  // Moving between the button and the panel is not leaving the field. When the focus goes nowhere,
  // `destino` is null, neither contains it, and the list closes. `onBlur` receives an empty
  // object, so callers cannot read a target from it.
  function aoPerderFoco(evento: FocusEvent) {
    const destino = evento.relatedTarget
    if (botao.current?.contains(destino) || painel.current?.contains(destino)) return
    setLista(null)
    onBlur?.({})
  }

  // Must follow the same pattern as the option ids in `ListaDeOpcoes`, or a screen reader will not
  // announce the marked option. It is undefined while the list is closed or has no results.
  const idDaMarcada = visiveis[marcada] ? `${idDaLista}-${marcada}` : undefined
  const aria = { 'aria-controls': aberta ? idDaLista : undefined, 'aria-activedescendant': idDaMarcada }

  return (
    <>
      <button
        {...soAtributos(resto)}
        ref={botao}
        id={id}
        type="button"
        role="combobox"
        // Diz a quem abre a janela se já há uma escolha.
        value={valor}
        aria-haspopup="listbox"
        aria-expanded={aberta}
        {...(required && { 'aria-required': true })}
        {...aria}
        title={title ?? (quebrar ? undefined : escolhida?.rotulo)}
        disabled={disabled}
        onClick={() => (aberta ? fechar() : abrir())}
        onKeyDown={aoTeclar}
        // O espaço já agiu ao descer; ao subir, o navegador ainda o contaria como clique.
        onKeyUp={evento => evento.key === ' ' && evento.preventDefault()}
        onBlur={aoPerderFoco}
        className={juntarClasses('campo flex items-center gap-2 pr-2', className)}
      >
        <span
          className={juntarClasses(
            'min-w-0 flex-1',
            quebrar ? 'break-words' : 'truncate',
            !escolhida?.valor && 'text-slate-500',
          )}
        >
          {escolhida?.rotulo || 'Selecione…'}
        </span>
        <ChevronDown aria-hidden size={16} className="shrink-0 text-slate-500" />
      </button>
      {name && <input type="hidden" name={name} value={valor} disabled={disabled} />}
      {aberta && (
        <ListaFlutuante ancora={botao} aoApertarFora={fechar} larguraMinima={176}>
          <div ref={painel} className="flex min-h-0 flex-col">
            {comBusca && (
              <div className="flex shrink-0 items-center gap-2 border-b border-slate-200 px-3">
                <Search aria-hidden size={15} className="shrink-0 text-slate-400" />
                <input
                  ref={campoDaBusca}
                  type="text"
                  role="combobox"
                  aria-label="Buscar na lista"
                  aria-autocomplete="list"
                  aria-expanded
                  {...aria}
                  value={busca}
                  onChange={evento => setLista({ busca: evento.target.value })}
                  onKeyDown={aoTeclar}
                  onBlur={aoPerderFoco}
                  placeholder="Buscar…"
                  autoComplete="off"
                  className="alvo w-full min-w-0 bg-transparent text-base outline-none sm:text-sm"
                />
              </div>
            )}
            <ListaDeOpcoes
              id={idDaLista}
              opcoes={visiveis}
              valor={valor}
              marcada={marcada}
              quebrar={quebrar}
              vazia={busca ? `Nada encontrado para “${busca}”.` : semOpcoes}
              aoEscolher={escolher}
            />
            {soOVazio && <p className="max-w-72 px-3 pb-2.5 text-sm text-slate-600">{semOpcoes}</p>}
          </div>
        </ListaFlutuante>
      )}
    </>
  )
}

/**
 * With a search, starts at the first enabled option that `criaRegistro` does not match, so Enter
 * prefers a found option: for a disabled one, one it matches and a plain one, the answer is 2.
 * Without a search, starts at the chosen value. If nothing fits, -1 becomes 0.
 */
function lugarDeInicio(visiveis: Opcao[], busca: string, valor: string): number {
  const serve = busca
    ? (opcao: Opcao) => !opcao.desativada && !criaRegistro(opcao)
    : (opcao: Opcao) => opcao.valor === valor
  return Math.max(0, visiveis.findIndex(serve))
}

interface PropsDasOpcoes {
  id: string
  opcoes: Opcao[]
  valor: string
  marcada: number
  quebrar?: boolean
  vazia: ReactNode
  aoEscolher: (opcao: Opcao) => void
}

/**
 * A group heading appears where the group differs from that of the option before: groups A, A, B
 * give headings at positions 0 and 2. Options of one group must therefore come together, or its
 * heading repeats. The position is part of the key because values may repeat.
 */
const ListaDeOpcoes = ({ id, opcoes, valor, marcada, quebrar, vazia, aoEscolher }: PropsDasOpcoes) => (
  <CaixaDeOpcoes id={id} rotulo="Opções" opcoes={opcoes} marcada={marcada} vazia={vazia}>
    {(opcao, lugar) => (
      <Fragment key={`${opcao.valor}-${lugar}`}>
        {opcao.grupo && opcao.grupo !== opcoes[lugar - 1]?.grupo && (
          <div role="presentation" className="px-2.5 pt-2.5 pb-1 text-xs font-semibold text-slate-500">
            {opcao.grupo}
          </div>
        )}
        {/* biome-ignore lint/a11y: o teclado da lista fica no campo, que anuncia a opção marcada. */}
        <div
          id={`${id}-${lugar}`}
          role="option"
          aria-selected={opcao.valor === valor}
          aria-disabled={opcao.desativada || undefined}
          title={quebrar ? undefined : opcao.rotulo}
          onClick={() => aoEscolher(opcao)}
          className={juntarClasses(
            'alvo flex items-center gap-2 rounded-md px-2.5 py-1.5 leading-5',
            lugar === marcada ? 'opcao-marcada' : 'hover:bg-slate-100',
            opcao.desativada ? 'cursor-not-allowed text-slate-400' : 'cursor-pointer',
            opcao.valor === valor && 'font-medium',
          )}
        >
          <span className={juntarClasses('min-w-0 flex-1', quebrar ? 'break-words' : 'truncate')}>
            {opcao.rotulo || '\u00a0'}
          </span>
          {opcao.valor === valor && opcao.valor !== '' && (
            <Check aria-hidden size={16} className="shrink-0 text-marca-600" />
          )}
        </div>
      </Fragment>
    )}
  </CaixaDeOpcoes>
)

/** A seleção dos formulários, que fica vermelha no erro. */
export const Selecao = <V extends string = string, Vazio = undefined>({
  error,
  ...resto
}: PropsDaSelecao<V, Vazio> & { error?: string | boolean | null }) => (
  <SelecaoComBusca<V, Vazio> aria-invalid={error ? true : undefined} {...resto} />
)
