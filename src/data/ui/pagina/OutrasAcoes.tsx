import { ChevronDown } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { juntarClasses } from '../../texto/basico'
import { Botao } from './Botao'

/**
 * As ações de uma tela que se usam menos, antes da principal: no celular esperam atrás de "Mais", e a lista aparece logo.
 *
 *     acoes={<><OutrasAcoes><BotaoDeExportar … /><ImportarPlanilha /></OutrasAcoes><Botao>Nova despesa</Botao></>}
 */
export function OutrasAcoes({ children }: { children?: ReactNode }) {
  const [aVista, setAVista] = useState(false)
  return (
    <>
      <Botao variante="secundario" aria-expanded={aVista} onClick={() => setAVista(!aVista)} className="sm:hidden">
        Mais
        <ChevronDown
          aria-hidden
          size={16}
          className={juntarClasses('-mr-1 text-slate-500 transition-transform', aVista && 'rotate-180')}
        />
      </Botao>
      <div
        className={juntarClasses(
          'flex flex-wrap items-center gap-2 max-sm:order-last max-sm:basis-full sm:contents',
          !aVista && 'max-sm:hidden',
        )}
      >
        {children}
      </div>
    </>
  )
}
