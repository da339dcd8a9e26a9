import { useSearchParams } from 'react-router'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { AbaDaCentral } from '@/esocial/confirmacao/paineis'
import { ContasRecorrentes } from '../recorrentes/ContasRecorrentes'
import { DespesasPage } from './DespesasPage'

const ABAS = [
  { aba: null, rotulo: 'Contas a pagar', Conteudo: DespesasPage },
  { aba: 'recorrentes', rotulo: 'Contas recorrentes', Conteudo: ContasRecorrentes },
] as const

export function AbasDoContasAPagar() {
  const [parametros, setParametros] = useSearchParams()
  const atual = ABAS.find(({ aba }) => aba === parametros.get('aba')) ?? ABAS[0]
  return (
    <Pagina>
      <div role="tablist" aria-label="Contas a pagar" className="flex border-b border-slate-200">
        {ABAS.map(({ aba, rotulo }) => (
          <AbaDaCentral
            key={rotulo}
            ativa={aba === atual.aba}
            onClick={() => setParametros(aba ? { aba } : {}, { replace: true })}
          >
            {rotulo}
          </AbaDaCentral>
        ))}
      </div>
      <div role="tabpanel" aria-label={atual.rotulo} className="flex flex-col gap-4">
        <atual.Conteudo />
      </div>
    </Pagina>
  )
}
