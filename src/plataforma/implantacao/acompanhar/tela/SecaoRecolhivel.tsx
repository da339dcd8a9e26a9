/*
 * Draws a titled section whose button shows or hides the content. The children are mounted only
 * while it is open, so any state they hold is lost on closing.
 */
import { type ReactNode, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'

interface Props {
  id?: string
  titulo: string
  resumo?: ReactNode
  /** Quem abre e fecha é quem chama; sem ele, a própria seção. */
  aberta?: boolean
  /**
   * Receives the state wanted after the click, not the current one.
   */
  aoAlternar?: (aberta: boolean) => void
  className?: string
  children: ReactNode
}

export function SecaoRecolhivel({ id, titulo, resumo, aberta, aoAlternar, className, children }: Props) {
  const [propria, setPropria] = useState(false)
  // `??` and not `||`: a caller that passes `aberta={false}` must keep the section closed even if
  // the local state says otherwise.
  const estaAberta = aberta ?? propria
  // When `aoAlternar` is given the local state is not touched, so its caller has to pass `aberta`
  // as well for the section to move.
  const alternar = () => (aoAlternar ?? setPropria)(!estaAberta)
  return (
    <section id={id} className={juntarClasses('min-w-0', className)}>
      <div className="flex items-center gap-3">
        <h4 className="min-w-0 flex-1 text-sm font-semibold text-slate-900">
          {titulo}
          {resumo && <span className="font-normal text-slate-600"> · {resumo}</span>}
        </h4>
        <Botao
          variante="escritorio"
          aria-expanded={estaAberta}
          aria-label={`${estaAberta ? 'Fechar' : 'Abrir'} ${titulo}`}
          onClick={alternar}
        >
          {estaAberta ? 'Fechar' : 'Abrir'}
        </Botao>
      </div>
      {estaAberta && <div className="mt-3">{children}</div>}
    </section>
  )
}
