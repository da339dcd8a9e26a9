/*
 * Draws the side menu: brand, the list of screens grouped in sections, and the person's footer
 * with password change and exit. MenuLateral sets two colours as CSS variables that the rows
 * inherit, and passes aoFechar down so that choosing a link also closes the menu. Navegacao joins
 * the items, the counters and the remembered open sections, and SecaoDoMenu draws each group. On
 * small screens the open menu covers the page, and PrenderNoMenu manages focus for as long as it
 * is mounted.
 */
import { ChevronDown, KeyRound, LogOut, type LucideIcon } from 'lucide-react'
import { type CSSProperties, type KeyboardEvent, useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { Link } from 'react-router'
import { juntarClasses } from '@/data/texto/basico'
import { focaveis, useCamada } from '@/data/ui/janelas/camadas'
import { useAuth } from '@/sessao/contexto'
import { rotuloDoPapel } from '@/sessao/permissoes/papeis'
import { marcarSaida } from '../aparelho/aparelho'
import { TrocarMinhaSenha } from '../entrada/TrocarMinhaSenha'
import { coresDoMenu } from '../identidade/coresDoMenu'
import { useIdentidadeVisual } from '../identidade/useIdentidadeVisual'
import { caminhoFora } from '../inicio/salas'
import { iconeDaSecao, iconeDaTela } from './iconesDasSecoes'
import { agruparPorSecao, type GrupoDoMenu } from './menuDaPessoa'
import type { ItemNoMenu } from './ordenarMenu'
import { useSecoesAbertas } from './secoesAbertas'
import { useChaveDaTela } from './telaAtual'
import { useConfirmarSaida } from './useConfirmarSaida'
import { useContadoresDoCabecalho } from './useContadoresDoCabecalho'
import { useItensDoMenu } from './useItensDoMenu'

/** Um menu curto se lê inteiro; num comprido, só a seção da tela de agora fica aberta. */
const CABE_ABERTO = 16

const LINHA =
  'flex w-full items-center gap-2.5 rounded-md px-2.5 text-left transition-colors hover:bg-(--menu-texto)/10 focus-visible:outline-(--menu-texto) focus-visible:-outline-offset-2'
const ALTURA = 'min-h-8 max-lg:min-h-11'

const PASSOS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 }

/** As setas andam pelo menu, sem passar por cada item com o Tab. */
function andarComAsSetas(evento: KeyboardEvent<HTMLElement>): void {
  // Keys outside PASSOS give undefined and keep their normal behaviour. For the arrows, the
  // default is cancelled so the list does not scroll as well.
  const passo = PASSOS[evento.key]
  if (!passo) return
  evento.preventDefault()
  const lista = focaveis(evento.currentTarget)
  // There is no wrapping: past the last item, or at index -1 before the first, the lookup is
  // undefined and focus stays. When focus is on something outside the list, indexOf gives -1, so
  // the down arrow lands on item 0 and the up arrow does nothing.
  lista[lista.indexOf(document.activeElement as HTMLElement) + passo]?.focus()
}

/**
 * Zero yields false, which React does not print. 99 is shown as it is, 100 as '99+'.
 */
const Contador = ({ n }: { n: number }) =>
  n > 0 && (
    <span className="ml-auto min-w-5 rounded-full bg-red-600 px-1.5 text-center text-[0.6875rem] leading-5 font-semibold text-white tabular-nums">
      {n > 99 ? '99+' : n}
    </span>
  )

interface PropsDoItem {
  item: ItemNoMenu
  atual: boolean
  contador: number
  aoEscolher: () => void
  /** Só no alto do menu: dentro de uma seção, o ícone é o dela. */
  icone?: LucideIcon | false
}

const IconeDoMenu = ({ icone: Icone }: { icone: LucideIcon }) => (
  <Icone aria-hidden size={16} className="shrink-0 opacity-80" />
)

/**
 * An item for which caminhoFora has a path links there; the others go to "/app/" plus their key.
 */
const ItemDoMenu = ({ item, atual, contador, aoEscolher, icone }: PropsDoItem) => (
  <li>
    <Link
      to={caminhoFora(item.key) ?? `/app/${item.key}`}
      aria-current={atual ? 'page' : undefined}
      onClick={aoEscolher}
      className={juntarClasses(LINHA, ALTURA, atual && 'bg-(--menu-texto)/15 font-medium')}
    >
      {icone && <IconeDoMenu icone={icone} />}
      <span className="min-w-0 py-1 leading-5">{item.rotulo}</span>
      <Contador n={contador} />
    </Link>
  </li>
)

interface PropsDoGrupo {
  grupo: GrupoDoMenu
  aberto: boolean
  aoAlternar: () => void
  chave: string
  contadores: Readonly<Record<string, number>>
  aoEscolher: () => void
}

function SecaoDoMenu({ grupo, aberto, aoAlternar, chave, contadores, aoEscolher }: PropsDoGrupo) {
  const id = useId()
  // Sum for the whole section, shown on its button only while closed: items with 3 and 4 give 7.
  // Once open, each item shows its own number, and repeating the sum would count them twice for
  // the reader.
  const escondidos = grupo.itens.reduce((soma, item) => soma + (contadores[item.key] ?? 0), 0)
  const itens = grupo.itens.map(item => (
    <ItemDoMenu
      key={item.key}
      item={item}
      atual={item.key === chave}
      contador={contadores[item.key] ?? 0}
      aoEscolher={aoEscolher}
      icone={!grupo.titulo && iconeDaTela(item.key)}
    />
  ))
  // A group without a title has no button to open it, so aberto is ignored and its items are
  // always listed.
  if (!grupo.titulo) return <ul className="mb-1.5">{itens}</ul>
  return (
    <div>
      <button
        type="button"
        aria-expanded={aberto}
        aria-controls={id}
        onClick={aoAlternar}
        className={juntarClasses(LINHA, ALTURA, 'font-medium')}
      >
        <IconeDoMenu icone={iconeDaSecao(grupo.icone)} />
        <span className="min-w-0 flex-1 py-1 leading-5">{grupo.titulo}</span>
        {!aberto && <Contador n={escondidos} />}
        <ChevronDown
          aria-hidden
          size={14}
          className={juntarClasses('shrink-0 opacity-60 transition-transform', !aberto && '-rotate-90')}
        />
      </button>
      <ul id={id} hidden={!aberto} className="mt-px mb-1.5 ml-[1.1rem] border-l border-(--menu-texto)/15 pl-2">
        {itens}
      </ul>
    </div>
  )
}

function Marca({ aoEscolher }: { aoEscolher: () => void }) {
  const { nomeExibicao, logoDataUrl, carregado } = useIdentidadeVisual()
  return (
    <Link to="/app" onClick={aoEscolher} className={juntarClasses(LINHA, 'min-h-12 py-1.5')}>
      {logoDataUrl && <img src={logoDataUrl} alt="" className="h-9 max-w-20 shrink-0 object-contain" />}
      {/* Antes da primeira leitura o nome seria o de outro sistema. */}
      <span className="line-clamp-2 min-w-0 text-base leading-5 font-semibold">{carregado && nomeExibicao}</span>
    </Link>
  )
}

function QuemEstaDentro() {
  const { profile, user, role, isSuperAdmin, signOut } = useAuth()
  // The exit button calls pedirSaida, not signOut; this callback is left to the hook to run. The
  // janela it returns must stay in the output below.
  const { pedirSaida, janela } = useConfirmarSaida(() => {
    // Antes: fora da conta, a central não receberia mais nada daqui.
    void marcarSaida()
    void signOut()
  })
  const [trocandoSenha, setTrocandoSenha] = useState(false)
  // Uses || so that an empty name also falls through to the e-mail.
  const nome = profile?.nome || user?.email || 'Usuário'
  return (
    <div className="border-t border-(--menu-texto)/15 px-1.5 pt-2 pb-1.5">
      <div className="px-2.5 leading-4">
        <p className="truncate font-medium" title={nome}>
          {nome}
        </p>
        <p className="truncate text-xs opacity-75">
          {role ? rotuloDoPapel(role) : isSuperAdmin && 'Equipe da plataforma'}
        </p>
      </div>
      <div className="mt-1 flex justify-between">
        <BotaoDoRodape onClick={() => setTrocandoSenha(true)}>
          <KeyRound aria-hidden size={15} />
          Trocar senha
        </BotaoDoRodape>
        <BotaoDoRodape onClick={pedirSaida}>
          <LogOut aria-hidden size={15} />
          Sair
        </BotaoDoRodape>
      </div>
      {janela}
      <TrocarMinhaSenha open={trocandoSenha} aoFechar={() => setTrocandoSenha(false)} />
    </div>
  )
}

/**
 * Declared after its use in QuemEstaDentro, which works because the name is read only at render
 * time, once the module has finished loading. The children arrive through the spread props.
 */
const BotaoDoRodape = (props: { onClick: () => void; children: React.ReactNode }) => (
  <button type="button" className={juntarClasses(LINHA, ALTURA, 'whitespace-nowrap')} {...props} />
)

interface PropsDoMenu {
  /** Em telas pequenas o menu cobre a página; nas outras está sempre à vista. */
  aberto: boolean
  aoFechar: () => void
}

/**
 * The aberto flag matters only below the lg breakpoint, where a closed menu is hidden; on wider
 * screens the classes keep it in view either way.
 */
export function MenuLateral({ aberto, aoFechar }: PropsDoMenu) {
  const painel = useRef<HTMLElement>(null)
  const { fundo, texto } = coresDoMenu(useIdentidadeVisual())
  return (
    <aside
      ref={painel}
      aria-label="Menu"
      style={{ '--menu-fundo': fundo, '--menu-texto': texto } as CSSProperties}
      className={juntarClasses(
        'flex w-60 shrink-0 flex-col border-r border-(--menu-texto)/10 bg-(--menu-fundo) text-sm text-(--menu-texto) print:hidden',
        'max-lg:camada-janela max-lg:fixed max-lg:inset-y-0 max-lg:left-0 max-lg:w-72 max-lg:max-w-[85vw] max-lg:shadow-2xl',
        !aberto && 'max-lg:hidden',
      )}
    >
      {aberto && <PrenderNoMenu painel={painel} aoFechar={aoFechar} />}
      <div className="px-1.5 pt-1.5">
        <Marca aoEscolher={aoFechar} />
      </div>
      <Navegacao aoFechar={aoFechar} />
      <QuemEstaDentro />
    </aside>
  )
}

/** Enquanto o menu cobre a página, o teclado fica nele, e Escape o fecha. */
function PrenderNoMenu({ painel, aoFechar }: { painel: React.RefObject<HTMLElement | null>; aoFechar: () => void }) {
  useCamada(painel, aoFechar)
  // Moldura passes a new aoFechar on each render. As an effect event it stays out of the
  // dependencies; otherwise each render would run the cleanup and throw focus back to the page
  // while the menu is open.
  const fechar = useEffectEvent(aoFechar)
  useEffect(() => {
    // Remembered before focus moves, so the cleanup can return it to the element that opened the
    // menu. Focus already inside the panel is left where it is.
    const quemAbriu = document.activeElement
    if (!painel.current?.contains(quemAbriu)) focaveis(painel.current!)[0]?.focus()
    // 64rem is the default lg width, from which the menu no longer covers the page. Crossing it
    // closes the menu, which also releases the keyboard.
    const telaLarga = matchMedia('(width >= 64rem)')
    const aoAlargar = () => fechar()
    telaLarga.addEventListener('change', aoAlargar)
    return () => {
      telaLarga.removeEventListener('change', aoAlargar)
      if (quemAbriu instanceof HTMLElement) quemAbriu.focus()
    }
  }, [painel])
  return null
}

function Navegacao({ aoFechar }: Pick<PropsDoMenu, 'aoFechar'>) {
  const itens = useItensDoMenu()
  const chave = useChaveDaTela()
  // contagem is something to render, not a number, and has to stay inside the nav below.
  const { contadores, contagem } = useContadoresDoCabecalho()
  const [escolhas, escolher] = useSecoesAbertas()

  // Quem chegou por um link ou pela busca também vê, no menu comprido, onde está.
  const lista = useRef<HTMLDivElement>(null)
  // With 'nearest' the list does not move if the link is already in view. A screen that has no
  // link in the menu matches nothing and is skipped.
  useEffect(() => {
    lista.current?.querySelector(`[href$="/${chave}"]`)?.scrollIntoView({ block: 'nearest' })
  }, [chave])

  return (
    <nav aria-label="Telas" onKeyDown={andarComAsSetas} className="flex min-h-0 flex-1 flex-col">
      {contagem}
      <div
        ref={lista}
        tabIndex={-1}
        className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-1.5 pb-3 outline-none [scrollbar-color:color-mix(in_oklab,var(--menu-texto)_30%,transparent)_transparent] [scrollbar-width:thin]"
      >
        {agruparPorSecao(itens).map(grupo => {
          const temAtual = grupo.itens.some(item => item.key === chave)
          // A stored choice wins, even false on the section of the current screen, which is why
          // this is ?? and not ||. Without a choice, 16 items open every section, while 17 open
          // only the one holding the current screen.
          const aberto = escolhas[grupo.id] ?? (temAtual || itens.length <= CABE_ABERTO)
          return (
            <SecaoDoMenu
              key={grupo.id}
              grupo={grupo}
              aberto={aberto}
              aoAlternar={() => escolher(grupo.id, !aberto)}
              chave={chave}
              contadores={contadores}
              aoEscolher={aoFechar}
            />
          )
        })}
      </div>
    </nav>
  )
}
