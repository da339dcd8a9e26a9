import { type ComponentProps, useLayoutEffect, useRef } from 'react'
import { NavLink } from 'react-router'
import { juntarClasses } from '@/data/texto/basico'
import { CascoDoPonto } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { itensDaPessoa } from '@/shell/casca/menuDaPessoa'

const RECUO_DA_ABA = 16

function AbasDoPonto() {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const barra = useRef<HTMLElement>(null)
  const abas = itensDaPessoa({ role: role ?? 'Colaborador', permissoes, isSuperAdmin }).filter(
    ({ secao }) => secao === 'ponto',
  )
  const quantas = abas.length
  useLayoutEffect(() => {
    const atual = quantas > 1 && barra.current?.querySelector<HTMLElement>('[aria-current]')
    if (atual) barra.current!.scrollLeft = atual.offsetLeft - RECUO_DA_ABA
  }, [quantas])
  if (quantas < 2) return null
  return (
    <nav
      ref={barra}
      aria-label="Telas do ponto eletrônico"
      className="relative flex gap-1 overflow-x-auto border-b border-slate-200"
    >
      {abas.map(({ key, label }) => (
        <NavLink
          key={key}
          to={`/app/${key}`}
          className={({ isActive }) =>
            juntarClasses(
              'alvo flex shrink-0 items-center border-b-2 px-3 text-sm font-medium whitespace-nowrap -outline-offset-2',
              isActive ? 'border-marca-600 text-marca-800' : 'border-transparent text-slate-600 hover:text-slate-900',
            )
          }
        >
          {label}
        </NavLink>
      ))}
    </nav>
  )
}

/** A moldura das telas do ponto, com as abas das que esta pessoa abre. */
export const CascoComAbas = (props: Omit<ComponentProps<typeof CascoDoPonto>, 'abas'>) => (
  <CascoDoPonto abas={<AbasDoPonto />} {...props} />
)
