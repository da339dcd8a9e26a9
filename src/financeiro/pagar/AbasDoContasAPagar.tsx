/*
 * Switches between bills to pay and recurring bills according to aba in the address. The tab strip
 * is built here but handed to the chosen content, which places it in its own layout.
 */
import { useSearchParams } from 'react-router'
import { AbaComContagem } from '@/data/ui/pagina/AbaComContagem'
import { FILA_DE_ABAS } from '@/data/ui/pagina/estiloDasAbas'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { ContasRecorrentes } from '../recorrentes/ContasRecorrentes'
import { DespesasPage } from './DespesasPage'

/**
 * The null entry is the default tab: it equals what get returns when the address has no aba.
 */
const ABAS = [
  { aba: null, rotulo: 'Contas a pagar', Conteudo: DespesasPage },
  { aba: 'recorrentes', rotulo: 'Contas recorrentes', Conteudo: ContasRecorrentes },
] as const

export function AbasDoContasAPagar() {
  const [parametros, setParametros] = useSearchParams()
  // An unknown aba falls back to the first tab.
  const atual = ABAS.find(({ aba }) => aba === parametros.get('aba')) ?? ABAS[0]
  // Choosing a tab replaces the whole query, so filters of the previous tab do not follow.
  const abas = (
    <div role="tablist" tabIndex={-1} aria-label="Contas a pagar" className={FILA_DE_ABAS}>
      {ABAS.map(({ aba, rotulo }) => (
        <AbaComContagem
          key={rotulo}
          ativa={aba === atual.aba}
          onClick={() => setParametros(aba ? { aba } : {}, { replace: true })}
        >
          {rotulo}
        </AbaComContagem>
      ))}
    </div>
  )
  return (
    <Pagina>
      <atual.Conteudo abas={abas} />
    </Pagina>
  )
}
