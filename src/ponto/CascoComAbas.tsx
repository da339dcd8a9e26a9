/*
 * Frames the time clock screens with a title and a row of tabs. The tabs come from the person's
 * own menu, filtered to the `ponto` section, so they follow the same role and permissions.
 */
import { type ComponentProps, useLayoutEffect, useRef } from 'react'
import { NavLink } from 'react-router'
import { juntarClasses } from '@/data/texto/basico'
import { estiloDaAba, FILA_DE_ABAS } from '@/data/ui/pagina/estiloDasAbas'
import { CascoDoPonto, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { itensDaPessoa } from '@/shell/casca/menuDaPessoa'

const RECUO_DA_ABA = 16

/** No computador o menu ao lado já as mostra. */
function AbasDoPonto() {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const barra = useRef<HTMLElement>(null)
  // While there is no role, the menu is built as for a `Colaborador`.
  const abas = itensDaPessoa({ role: role ?? 'Colaborador', permissoes, isSuperAdmin }).filter(
    ({ secao }) => secao === 'ponto',
  )
  const quantas = abas.length
  // Runs before the browser paints, so the row appears already scrolled to the current tab, with
  // 16 pixels of the previous one in view. It depends on the count because permissions may change
  // which tabs exist.
  useLayoutEffect(() => {
    const atual = quantas > 1 && barra.current?.querySelector<HTMLElement>('[aria-current]')
    if (atual) barra.current!.scrollLeft = atual.offsetLeft - RECUO_DA_ABA
  }, [quantas])
  // A single tab leads nowhere else. The return stays below the hooks, which React needs to call
  // in the same order on every render.
  if (quantas < 2) return null
  return (
    <nav
      ref={barra}
      tabIndex={-1}
      aria-label="Telas do ponto eletrônico"
      className={juntarClasses(FILA_DE_ABAS, 'lg:hidden')}
    >
      {abas.map(({ key, rotulo }) => (
        <NavLink key={key} to={`/app/${key}`} className={({ isActive }) => estiloDaAba(isActive)}>
          {rotulo}
        </NavLink>
      ))}
    </nav>
  )
}

/**
 * `abas` is left out because the frame fills it in itself.
 */
type Props = Omit<ComponentProps<typeof CascoDoPonto>, 'abas'>

/** A moldura das telas do ponto, com as abas das que esta pessoa abre. */
export const CascoComAbas = ({ descricao, acoes, children }: Props) => (
  <CascoDoPonto abas={<AbasDoPonto />}>
    <TituloDaPagina subtitulo={descricao} acoes={acoes} />
    {children}
  </CascoDoPonto>
)
