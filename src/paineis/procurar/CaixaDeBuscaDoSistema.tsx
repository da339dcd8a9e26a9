/*
 * Renders the system-wide search field and the floating list of results, and handles keyboard,
 * shortcut and navigation. useResultados turns the text into groups of options; the component
 * flattens them into one numbered list, and that number is how the marked option is shared by the
 * arrow keys, Enter, the pointer and the screen reader. Using the field switches the reading of
 * records on, and it goes off again some time after the list closes. Expanded groups and the mark
 * are stored with the text they belong to, so typing resets both without an effect.
 */
import { Search, X } from 'lucide-react'
import {
  type KeyboardEvent,
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useId,
  useMemo,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { juntarClasses } from '@/data/texto/basico'
import { ListaFlutuante } from '@/data/ui/janelas/ListaFlutuante'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import { useNavegar } from '@/shell/inicio/navegar'
import { buscarNoSistema } from './buscarNoSistema'
import { oQueSeProcura } from './cadastrosPesquisaveis'
import { idDaOpcao, ListaDeResultados } from './ListaDeResultados'
import {
  type GrupoNaLista,
  grupoDaAgenda,
  grupoDosRecentes,
  gruposNaLista,
  type Opcao,
  TETO_DO_GRUPO,
} from './listaDeOpcoes'
import { guardarRecente, lerRecentes, recentesNoIndice } from './recentes'
import type { GrupoDaBusca } from './tipos'
import { useIndiceDaBusca } from './useIndiceDaBusca'

const GUARDA_MS = 5 * 60_000

/**
 * One shared constant, because a new Set on each render would change the dependency of the memo
 * below and rebuild the list every time.
 */
const NENHUM_EXPANDIDO: ReadonlySet<GrupoDaBusca> = new Set()

/** O que se acha com um texto; sem texto, o que se abriu por aqui da última vez. */
function useResultados(texto: string, ativa: boolean) {
  const { role, permissoes, isSuperAdmin, orgId, uid } = useAuth()
  const { indice, cadastros, carregando, falhou } = useIndiceDaBusca(ativa)
  const abre = abridorDeTelas(role, permissoes, isSuperAdmin)
  const [abertos, setAbertos] = useState({ texto: '', grupos: NENHUM_EXPANDIDO })
  // Expansion holds for the exact text: a group opened for "maria" is closed again at "maria s".
  const expandidos = abertos.texto === texto ? abertos.grupos : NENHUM_EXPANDIDO

  function montar(consulta: string): GrupoNaLista[] {
    if (!consulta.trim()) return grupoDosRecentes(recentesNoIndice(indice, lerRecentes(orgId, uid ?? '')))
    const achados = buscarNoSistema(indice, consulta, TETO_DO_GRUPO)
    // Keeps the results flagged neither as merely similar nor as missing one of the words.
    const comTudo = achados.filter(({ parecidos, semUmaPalavra }) => !parecidos && !semUmaPalavra)
    // "Maria" parece "marca": enquanto os nomes não chegam, Enter levaria a uma tela que ninguém pediu.
    const grupos = gruposNaLista(carregando ? comTudo : achados, {
      consulta,
      expandidos,
      cadastros,
      abreACentral: abre('central-ajuda'),
    })
    // The agenda is offered when reading is over, nothing matched in full, people are not among
    // the records this user searches, and the user may open that screen. While loading, the lack
    // of a match would not mean anything yet.
    const podeSerAlguem = !carregando && !comTudo.length && !cadastros.pessoas && abre('agenda-escala')
    return podeSerAlguem ? [...grupos, grupoDaAgenda(consulta)] : grupos
  }

  // A letra aparece no campo antes de a lista se refazer: quem digita depressa não espera por ela.
  const procurado = useDeferredValue(texto)
  // biome-ignore lint/correctness/useExhaustiveDependencies: `montar` só depende do que está aqui
  const grupos = useMemo(
    () => (ativa ? montar(procurado) : []),
    [ativa, procurado, indice, expandidos, cadastros, carregando],
  )
  return {
    grupos,
    /** Para quem aperta Enter antes de a lista acompanhar o que digitou. */
    gruposDeAgora: () => (procurado === texto ? grupos : montar(texto)),
    // A new Set, not a change to the old one, so that the memo notices.
    expandir: (grupo: GrupoDaBusca) => setAbertos({ texto, grupos: new Set([...expandidos, grupo]) }),
    lembrar: (grupo: GrupoDaBusca, id: string) => guardarRecente(orgId, uid ?? '', { grupo, id }),
    carregando,
    falhou,
    oQueSeProcura: oQueSeProcura(cadastros),
  }
}

const opcoesDe = (grupos: readonly GrupoNaLista[]): Opcao[] => grupos.flatMap(({ opcoes }) => opcoes)

function recado(texto: string, achou: boolean, carregando: boolean, falhou: boolean): string {
  // The order matters: "nothing found" is said only once reading has ended without failure. An
  // empty string means there is nothing to say.
  if (carregando) return 'Procurando também nos cadastros…'
  if (falhou) return 'Uma parte do sistema não respondeu: pode haver mais do que se vê aqui.'
  return achou || !texto.trim() ? '' : `Nada encontrado para "${texto.trim()}".`
}

/** Telas, tarefas e registros, num campo só. Até alguém o usar, não lê nada. */
export function CaixaDeBuscaDoSistema() {
  const id = useId()
  const navegar = useNavegar()
  const moldura = useRef<HTMLDivElement>(null)
  const campo = useRef<HTMLInputElement>(null)
  const [texto, setTexto] = useState('')
  const [aberta, setAberta] = useState(false)
  // Separate from aberta: closing the list hides it at once, while usada keeps the records being
  // read for a quick return.
  const [usada, setUsada] = useState(false)
  const [marca, setMarca] = useState<{ texto: string; numero: number } | null>(null)
  const { grupos, gruposDeAgora, expandir, lembrar, carregando, falhou, oQueSeProcura } = useResultados(texto, usada)

  const opcoes = opcoesDe(grupos)
  // Sem nada digitado, Enter não abre sozinho o que se viu da última vez.
  const marcada = marca?.texto === texto ? Math.min(marca.numero, opcoes.length - 1) : texto.trim() ? 0 : -1
  // Counts real results only, so the message that nothing was found can stand beside an offer such
  // as the agenda.
  const achou = opcoes.some(({ tipo }) => tipo === 'item')
  const aviso = recado(texto, achou, carregando, falhou)
  const aVista = aberta && (opcoes.length > 0 || (texto.trim() !== '' && aviso !== ''))

  function abrir() {
    setUsada(true)
    setAberta(true)
  }
  function fechar() {
    setAberta(false)
    setMarca(null)
  }
  function focar() {
    // No telefone o campo só existe depois de aberto.
    flushSync(abrir)
    campo.current?.focus()
    campo.current?.select()
  }

  function escolher(opcao: Opcao | undefined) {
    // Enter with nothing marked looks up position -1 and arrives here as undefined.
    if (!opcao) return
    if (opcao.tipo === 'expandir') {
      expandir(opcao.grupo)
      // The mark is pinned to the same number, so the longer list keeps the user's place and stays
      // open.
      setMarca({ texto, numero: marcada })
      return
    }
    if (opcao.tipo === 'item') lembrar(opcao.grupo, opcao.item.id)
    // The field is emptied, closed and blurred before navigating, so the new screen does not open
    // under the list.
    setTexto('')
    fechar()
    campo.current?.blur()
    void navegar(opcao.tipo === 'item' ? opcao.item.caminho : opcao.href)
  }

  function aoTeclar(evento: KeyboardEvent) {
    // While an input method is composing, Enter and the arrows belong to it and not to the list.
    if (evento.nativeEvent.isComposing) return
    const passo = { ArrowDown: 1, ArrowUp: -1 }[evento.key]
    if (passo) {
      // Otherwise the arrow would also move the cursor to the start or end of the text.
      evento.preventDefault()
      abrir()
      // The mark stops at both ends. From -1, either arrow goes to 0; with an empty list 0 is
      // stored, but marcada brings it back to -1.
      setMarca({ texto, numero: Math.max(0, Math.min(opcoes.length - 1, marcada + passo)) })
    }
    // The list is rebuilt for the text as it stands now. If the mark was made for an earlier text,
    // marcada is 0 and the first option of the new list is taken.
    if (evento.key === 'Enter') escolher(opcoesDe(gruposDeAgora())[marcada])
    if (evento.key === 'Tab') fechar()
    // With the list in view, the first Escape closes it and keeps the text, and a second one
    // clears the text. With nothing open or typed, the key is left for whatever else listens.
    if (evento.key === 'Escape' && (aberta || texto)) {
      evento.stopPropagation()
      if (!aVista) setTexto('')
      fechar()
    }
  }

  // Os registros seguem ao vivo enquanto se usa a busca, e não o dia inteiro.
  useEffect(() => {
    // Opening within the five minutes runs the cleanup and cancels the timer, so reading is not
    // interrupted.
    if (aberta) return
    const relogio = setTimeout(() => setUsada(false), GUARDA_MS)
    return () => clearTimeout(relogio)
  }, [aberta])

  // As an effect event it sees the latest render, which lets the listener below be registered just
  // once.
  const aoAtalho = useEffectEvent((evento: globalThis.KeyboardEvent) => {
    if (evento.key.toLowerCase() !== 'k' || !(evento.ctrlKey || evento.metaKey)) return
    // Done before looking for a modal window, so the browser's own shortcut stays quiet even when
    // the search does not open.
    evento.preventDefault()
    // A janela aberta prende o teclado: a lista apareceria por cima dela.
    if (!document.querySelector('[aria-modal="true"]')) focar()
  })
  useEffect(() => {
    const ouvir = (evento: globalThis.KeyboardEvent) => aoAtalho(evento)
    document.addEventListener('keydown', ouvir)
    return () => document.removeEventListener('keydown', ouvir)
  }, [])

  return (
    <>
      <BotaoIcone title="Buscar no sistema" onClick={focar} className="md:hidden">
        <Search aria-hidden size={18} />
      </BotaoIcone>
      <div
        data-sem-aviso
        className={juntarClasses(
          'flex items-center bg-white md:mr-1 lg:flex-1 max-md:absolute max-md:inset-x-0 max-md:top-0 max-md:z-10 max-md:h-13 max-md:px-2',
          !aberta && 'max-md:hidden',
        )}
      >
        <div ref={moldura} className="relative w-full md:w-56 lg:w-full">
          <Search
            aria-hidden
            size={16}
            className="pointer-events-none absolute inset-y-0 left-3 my-auto text-slate-500"
          />
          <input
            ref={campo}
            type="text"
            role="combobox"
            name="busca-do-sistema"
            autoComplete="off"
            enterKeyHint="go"
            aria-label="Buscar no sistema"
            aria-keyshortcuts="Control+K"
            aria-autocomplete="list"
            aria-expanded={aVista}
            aria-controls={aVista ? id : undefined}
            aria-activedescendant={aVista && marcada >= 0 ? idDaOpcao(id, marcada) : undefined}
            placeholder={oQueSeProcura}
            value={texto}
            onChange={evento => {
              setTexto(evento.target.value)
              abrir()
            }}
            onFocus={abrir}
            onClick={abrir}
            onKeyDown={aoTeclar}
            // Sem a borda dos campos de cada tela, não se confunde com a busca da lista que está embaixo.
            className="campo pr-11 pl-9 placeholder:text-slate-600 not-focus:border-transparent not-focus:bg-slate-100 not-focus:shadow-none"
          />
          {(texto || aberta) && (
            <BotaoIcone
              title={texto ? 'Limpar a busca' : 'Fechar a busca'}
              onClick={() => {
                setTexto('')
                // With text, the button clears it and returns focus for a new search; with none,
                // it closes the field, which on narrow screens brings the page header back.
                if (texto) campo.current?.focus()
                else fechar()
              }}
              className={juntarClasses('absolute inset-y-0 right-0', !texto && 'md:hidden')}
            >
              <X aria-hidden size={16} />
            </BotaoIcone>
          )}
        </div>
      </div>
      {aVista && (
        <ListaFlutuante ancora={moldura} aoApertarFora={fechar} larguraMinima={400} alturaMaxima={560}>
          <ListaDeResultados
            id={id}
            grupos={grupos}
            marcada={marcada}
            aoMarcar={numero => setMarca({ texto, numero })}
            aoEscolher={escolher}
          />
          {texto.trim() && aviso && (
            <p
              role="status"
              className={juntarClasses(
                'px-3.5 py-2 text-xs text-slate-600',
                achou ? 'border-t border-slate-100' : 'order-first',
              )}
            >
              {aviso}
            </p>
          )}
        </ListaFlutuante>
      )}
    </>
  )
}
