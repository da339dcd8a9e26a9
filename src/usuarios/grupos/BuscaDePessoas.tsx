/*
 * Ranks a list of items against typed text, shows the best eight and hands the chosen id to the
 * caller. Items are normalized once per `itens` array, then scored and sorted for each new query.
 * Focus stays in the input while `marcado` tracks the highlighted row, moved by arrows or mouse.
 * Enter and click both end in `escolher`, which clears the text so another pick can follow; taking
 * the picked item out of the list is up to the caller.
 */
import { Search, X } from 'lucide-react'
import { type KeyboardEvent, useEffect, useId, useMemo, useRef, useState } from 'react'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { normalizarBusca, pesoDaBusca } from './busca'

export interface ItemDaBusca {
  id: string
  titulo: string
  subtitulo?: string
  etiqueta?: string
  /** O texto em que se procura. */
  busca: string
}

interface Props {
  itens: readonly ItemDaBusca[]
  aoEscolher: (id: string) => void
  placeholder?: string
  ocupado?: boolean
  rotuloVazio?: string
}

/**
 * Caps only what is drawn. The full count still feeds the status line: 11 matches show 8 rows and
 * "+ 3".
 */
const MAXIMO_A_VISTA = 8

/**
 * A null weight means no match and drops the item, whereas 0 would be kept. Lower weights come
 * first and ties follow the title. The sort works on the new array from `flatMap`, so the caller's
 * order is untouched.
 */
function procurar(itens: readonly { item: ItemDaBusca; texto: string }[], busca: string): ItemDaBusca[] {
  const achados = itens.flatMap(({ item, texto }) => {
    const peso = pesoDaBusca(texto, busca)
    return peso === null ? [] : [{ item, peso }]
  })
  return achados.sort((a, b) => a.peso - b.peso || compararTexto(a.item.titulo, b.item.titulo)).map(({ item }) => item)
}

/** Acha alguém pelas primeiras letras e faz com ele uma coisa só, sem sair do campo. */
export function BuscaDePessoas({
  itens,
  aoEscolher,
  placeholder = 'Digite o nome…',
  ocupado = false,
  rotuloVazio = 'Ninguém encontrado com esse texto.',
}: Props) {
  const id = useId()
  const campo = useRef<HTMLInputElement>(null)
  const lista = useRef<HTMLDivElement>(null)
  const [texto, setTexto] = useState('')
  const [marcado, setMarcado] = useState(0)
  // Depends on the identity of `itens`: a caller that builds a new array on each render repeats
  // this work each time.
  const prontos = useMemo(() => itens.map(item => ({ item, texto: normalizarBusca(item.busca) })), [itens])
  const busca = normalizarBusca(texto)
  const achados = useMemo(() => (busca ? procurar(prontos, busca) : []), [prontos, busca])
  const aVista = achados.slice(0, MAXIMO_A_VISTA)
  // No pé de uma janela, os achados ficariam abaixo do que se vê.
  useEffect(() => {
    // The list does not exist when nothing matches, hence the optional call. Depending on `busca`
    // alone keeps arrow moves from scrolling the window.
    if (busca) lista.current?.scrollIntoView({ block: 'nearest' })
  }, [busca])

  // Each edit goes back to the first row, since the old index would point to a different item in
  // the new results.
  function digitar(novo: string) {
    setTexto(novo)
    setMarcado(0)
  }
  function escolher(item: ItemDaBusca | undefined) {
    // Enter with no results arrives here as undefined. While `ocupado`, the pick is ignored and
    // the text stays, so it can be tried again.
    if (!item || ocupado) return
    aoEscolher(item.id)
    digitar('')
    campo.current?.focus()
  }
  function aoTeclar(evento: KeyboardEvent) {
    const acoes: Record<string, () => void> = {
      // The highlight stops at both ends instead of wrapping: with eight rows it stays between 0
      // and 7.
      ArrowDown: () => setMarcado(Math.min(marcado + 1, aVista.length - 1)),
      ArrowUp: () => setMarcado(Math.max(marcado - 1, 0)),
      Enter: () => escolher(aVista[marcado]),
    }
    // Escape is handled only while there is text: the first press clears it and goes no further
    // up, so an enclosing window does not react. With the field empty, the key passes through
    // normally.
    if (texto) {
      acoes.Escape = () => {
        evento.stopPropagation()
        digitar('')
      }
    }
    const acao = acoes[evento.key]
    if (!acao) return
    // Only keys with an action lose their default, so Enter does not submit a surrounding form and
    // the arrows do not move the caret, while typing works as usual.
    evento.preventDefault()
    acao()
  }

  return (
    <div className="flex flex-col gap-1.5">
      <div className="relative">
        <Search
          aria-hidden
          size={16}
          className="pointer-events-none absolute inset-y-0 left-3 my-auto text-slate-400"
        />
        <input
          ref={campo}
          type="text"
          role="combobox"
          aria-label={placeholder}
          aria-expanded={aVista.length > 0}
          aria-controls={id}
          aria-activedescendant={aVista[marcado] && `${id}-${marcado}`}
          aria-busy={ocupado}
          autoComplete="off"
          data-sem-aviso
          placeholder={placeholder}
          value={texto}
          onChange={evento => digitar(evento.target.value)}
          onKeyDown={aoTeclar}
          className="campo pr-11 pl-9"
        />
        {texto && (
          <BotaoIcone
            title="Limpar busca"
            onClick={() => {
              digitar('')
              // The click can take focus to the clear button, which disappears with the text, so
              // focus is returned to the input.
              campo.current?.focus()
            }}
            className="absolute inset-y-0 right-0"
          >
            <X aria-hidden size={16} />
          </BotaoIcone>
        )}
      </div>
      {aVista.length > 0 && (
        <div
          ref={lista}
          id={id}
          role="listbox"
          aria-label="Encontrados"
          className="rounded-md border border-slate-200 bg-white p-1"
        >
          {aVista.map((item, lugar) => (
            // biome-ignore lint/a11y: o teclado fica no campo, que anuncia a opção marcada.
            <div
              key={item.id}
              id={`${id}-${lugar}`}
              role="option"
              aria-selected={lugar === marcado}
              onMouseEnter={() => setMarcado(lugar)}
              onMouseDown={evento => evento.preventDefault()}
              onClick={() => escolher(item)}
              className={juntarClasses(
                'alvo flex cursor-pointer items-center gap-3 rounded-md px-2.5 py-1.5 leading-5',
                lugar === marcado && 'opcao-marcada',
              )}
            >
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium text-slate-900">{item.titulo}</span>
                {item.subtitulo && <span className="block truncate text-xs text-slate-600">{item.subtitulo}</span>}
              </span>
              {item.etiqueta && <span className="shrink-0 text-xs text-slate-600">{item.etiqueta}</span>}
              <span
                className={juntarClasses('text-xs font-medium text-marca-700', lugar !== marcado && 'max-sm:hidden')}
              >
                Incluir
              </span>
            </div>
          ))}
        </div>
      )}
      <p role="status" className="text-xs leading-4 text-slate-600">
        {!busca && `${itens.length} disponível(is) — escreva as primeiras letras do nome para achar.`}
        {busca && achados.length === 0 && rotuloVazio}
        {achados.length > MAXIMO_A_VISTA &&
          `+ ${achados.length - MAXIMO_A_VISTA} com esse texto — escreva mais para afinar.`}
      </p>
    </div>
  )
}
