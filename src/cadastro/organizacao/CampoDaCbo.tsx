/*
 * Lets a CBO code be typed directly or picked from suggestions found by name, and shows below the
 * field how the value checks against the table. The text belongs to the parent: even a half-typed
 * name goes out through aoMudar, and choosing a suggestion replaces it with the code.
 */
import { useMemo, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { sugestoesDaBusca } from '@/data/ui/listas/busca'
import { CampoComLista } from '@/data/ui/listas/CampoComLista'
import { conferirCbo, type OcupacaoParaBuscar } from './ocupacoesParaBuscar'
import type { TabelaOficialCarregada } from './useTabelaOficial'

interface Props {
  valor: string | undefined
  aoMudar: (cbo: string) => void
  tabela: TabelaOficialCarregada | null
  ocupacoes: readonly OcupacaoParaBuscar[]
  rotulo: string
}

const SUGESTOES = 12

/** O código da ocupação, digitado ou achado pelo nome dela. */
export function CampoDaCbo({ valor = '', aoMudar, tabela, ocupacoes, rotulo }: Props) {
  const [aberta, setAberta] = useState(false)
  // While closed nothing is searched, which matters with one of these fields per row.
  const sugestoes = useMemo(
    () => (aberta ? sugestoesDaBusca(ocupacoes, valor, o => o.nome, SUGESTOES, { extraDe: o => o.detalhe }) : []),
    [aberta, ocupacoes, valor],
  )
  const conferencia = conferirCbo(valor, tabela)
  return (
    <div className="min-w-0">
      <CampoComLista
        texto={valor}
        aoDigitar={texto => {
          // Typing is what opens the list, since aoAbrir does nothing; the check below stays
          // hidden until it closes.
          setAberta(true)
          aoMudar(texto)
        }}
        aberta={aberta}
        aoAbrir={() => {}}
        aoFechar={() => setAberta(false)}
        sugestoes={sugestoes}
        aoEscolher={({ codigo }) => aoMudar(codigo)}
        rotulo={rotulo}
        placeholder="Código ou nome"
        classeDoCampo="campo tabular-nums"
      />
      <p
        title={conferencia?.texto}
        className={juntarClasses(
          'mt-0.5 min-h-4 truncate text-xs leading-4',
          conferencia?.certo ? 'text-slate-500' : 'font-medium text-amber-800',
        )}
      >
        {!aberta && conferencia?.texto}
      </p>
    </div>
  )
}
