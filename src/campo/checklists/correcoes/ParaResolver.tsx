import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { type AcaoDoChecklist, lerAcao } from '../acoes'
import { CartaoDaAcao } from './CartaoDaAcao'
import { JanelaDaAcao } from './JanelaDaAcao'

const SEM_PRAZO = '9999'

/** As de prazo mais perto primeiro; as sem prazo, no fim. */
export const porPrazo = (a: AcaoDoChecklist, b: AcaoDoChecklist): number =>
  (a.prazo || SEM_PRAZO).localeCompare(b.prazo || SEM_PRAZO) || a.abertaEm.localeCompare(b.abertaEm)

/** O que a central pôs no nome de quem entrou. */
export function ParaResolver() {
  const { ator } = useAuth()
  const [aberta, setAberta] = useState('')
  const { data } = useCollection(
    'checklists_acoes',
    onde('responsavelUid', '==', ator?.uid ?? ''),
    onde('status', '==', 'aberta'),
  )
  const acoes = data.map(acao => lerAcao(acao)).sort(porPrazo)
  const escolhida = acoes.find(({ id }) => id === aberta)
  if (!acoes.length) return null
  return (
    <section aria-labelledby="para-resolver" className="flex flex-col gap-2">
      <h3 id="para-resolver" className="text-sm font-semibold text-slate-900">
        Para resolver — {acoes.length} ponto{acoes.length > 1 ? 's' : ''} no seu nome
      </h3>
      {acoes.map(acao => (
        <CartaoDaAcao key={acao.id} acao={acao} aoAbrir={() => setAberta(acao.id)} />
      ))}
      {escolhida && <JanelaDaAcao acao={escolhida} aoFechar={() => setAberta('')} />}
    </section>
  )
}
