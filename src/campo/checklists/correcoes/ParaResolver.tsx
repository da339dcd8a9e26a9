import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { type AcaoDoChecklist, lerAcao } from '../acoes'
import { CartaoDaAcao } from './CartaoDaAcao'
import { JanelaDaAcao } from './JanelaDaAcao'

const SEM_PRAZO = '9999'
/** As outras esperam: no telefone, os checklists de hoje têm de caber na primeira tela. */
const A_VISTA = 2

/** As de prazo mais perto primeiro; as sem prazo, no fim. */
export const porPrazo = (a: AcaoDoChecklist, b: AcaoDoChecklist): number =>
  (a.prazo || SEM_PRAZO).localeCompare(b.prazo || SEM_PRAZO) || a.abertaEm.localeCompare(b.abertaEm)

/** O que a central pôs no nome de quem entrou. */
export function ParaResolver() {
  const { ator } = useAuth()
  const [aberta, setAberta] = useState('')
  const [todas, setTodas] = useState(false)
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
      {acoes.slice(0, todas ? undefined : A_VISTA).map(acao => (
        <CartaoDaAcao key={acao.id} acao={acao} aoAbrir={() => setAberta(acao.id)} />
      ))}
      {!todas && acoes.length > A_VISTA && (
        <Botao variante="fantasma" className="self-start" onClick={() => setTodas(true)}>
          Mostrar mais {acoes.length - A_VISTA}
        </Botao>
      )}
      {escolhida && <JanelaDaAcao acao={escolhida} aoFechar={() => setAberta('')} />}
    </section>
  )
}
