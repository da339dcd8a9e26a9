/*
 * Draws the bottom tab bar of the field app and keeps the page in the company's theme while the
 * bar is mounted. The person's items go through abasDaBarra, which decides the tabs and whether a
 * "Mais" button is needed. The key of the current screen then marks the open tab, and the header
 * counters supply the badges by that same key.
 */
import './tema/campo.css'
import { CircleEllipsis } from 'lucide-react'
import { type ReactNode, useLayoutEffect } from 'react'
import { Link } from 'react-router'
import { juntarClasses } from '@/data/texto/basico'
import { useChaveDaTela } from '@/shell/casca/telaAtual'
import { useContadoresDoCabecalho } from '@/shell/casca/useContadoresDoCabecalho'
import { caminhoFora, type PropsDaBarra } from '@/shell/inicio/salas'
import { abasDaBarra } from './abasDaBarra'
import { useItensDoCampo } from './itensDoCampo'
import { useTemaDoCampo } from './tema/useTemaDoCampo'
import { vestirTema } from './tema/variaveisDoTema'

/**
 * The focus outline is drawn inwards because the tabs touch each other and the edges of the bar.
 */
const ABA =
  'flex min-h-14 w-full flex-col items-center justify-center gap-0.5 px-0.5 text-[0.6875rem] leading-4 focus-visible:-outline-offset-2'

const estiloDaAba = (aberta: boolean) =>
  juntarClasses(ABA, aberta ? 'font-semibold text-(--campo-barra-ativo)' : 'font-medium text-(--campo-barra-texto)')

/**
 * A missing count falls to 0 and draws nothing, so tabs without a counter need no check of their
 * own. 99 is shown as it is, 100 becomes "99+".
 */
const Contador = ({ n = 0 }: { n: number | undefined }) =>
  n > 0 && (
    <span className="absolute -top-1 left-3 min-w-4 rounded-full bg-[#dc2626] px-1 text-center text-[0.625rem] leading-4 font-semibold text-[#ffffff]">
      {n > 99 ? '99+' : n}
    </span>
  )

/**
 * Gives the absolutely placed badge its reference point; without it the badge would be positioned
 * against some outer element.
 */
const Desenho = ({ children }: { children: ReactNode }) => <span className="relative">{children}</span>

/** As abas do aplicativo, ao alcance do polegar. Enquanto está na tela, a página veste o tema da empresa. */
export function BarraDoCampo({ aoAbrirMenu }: PropsDaBarra) {
  const { tema } = useTemaDoCampo()
  const chave = useChaveDaTela()
  const { contadores, contagem } = useContadoresDoCabecalho()
  // Up to five items all get a tab. With six or more, four stay and "Mais" takes the fifth place;
  // it is highlighted when the current screen is not among those four.
  const { naBarra, temMais } = abasDaBarra(useItensDoCampo())
  // A layout effect runs before the browser paints, so the bar does not flash in other colours.
  // The arrow returns the result of vestirTema, which React uses as the cleanup when the theme
  // changes or the bar leaves.
  useLayoutEffect(() => vestirTema(tema), [tema])
  return (
    <nav
      aria-label="Aplicativo de campo"
      className="shrink-0 border-t border-(--campo-borda) bg-(--campo-barra) pb-[env(safe-area-inset-bottom)] lg:hidden print:hidden"
    >
      {contagem}
      <ul className="mx-auto flex max-w-2xl *:min-w-0 *:flex-1">
        {naBarra.map(({ key, curto, Icone }) => (
          <li key={key}>
            <Link
              to={caminhoFora(key) ?? `/app/${key}`}
              aria-current={key === chave ? 'page' : undefined}
              className={estiloDaAba(key === chave)}
            >
              <Desenho>
                <Icone aria-hidden size={21} />
                <Contador n={contadores[key]} />
              </Desenho>
              <span className="max-w-full truncate">{curto}</span>
            </Link>
          </li>
        ))}
        {temMais && (
          <li>
            <button
              type="button"
              onClick={aoAbrirMenu}
              className={estiloDaAba(!naBarra.some(({ key }) => key === chave))}
            >
              <CircleEllipsis aria-hidden size={21} />
              Mais
            </button>
          </li>
        )}
      </ul>
    </nav>
  )
}
