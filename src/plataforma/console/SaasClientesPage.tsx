/*
 * Turns the secao parameter of the address into the section on screen, inside the menu frame.
 * Choosing another one only navigates, and the new address brings the new section back through the
 * same lookup.
 */
import { Suspense } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { useNavegar } from '@/shell/inicio/navegar'
import { useAlertasDaPlataforma } from '../situacao/useAlertasDaPlataforma'
import { enderecoDaSecao } from './enderecoDaSecao'
import { MolduraDoPainel, type SelosDasSecoes } from './MolduraDoPainel'
import { TODAS_AS_SECOES } from './secoes'

/** O Painel do Dono: uma seção de cada vez, a que o endereço diz. */
export const SaasClientesPage = () => (useAuth().ator?.soAtende ? <Painel soAtende /> : <PainelDeTodos />)

/**
 * Being a component of its own keeps this alerts hook from running for those with soAtende.
 */
function PainelDeTodos() {
  const { criticos, pendentes } = useAlertasDaPlataforma()
  const alertas = { tom: criticos ? 'grave' : 'atencao', texto: String(pendentes) } as const
  return <Painel selos={pendentes ? { alertas } : undefined} />
}

interface PropsDoPainel {
  selos?: SelosDasSecoes
  /** Um cliente só: o que é de todos não se abre. */
  soAtende?: boolean
}

function Painel({ selos, soAtende = false }: PropsDoPainel) {
  const navegar = useNavegar()
  const [parametros] = useParametrosDaUrl()
  const pedida = parametros.get('secao')
  // A missing or unknown id opens the first section allowed: 'visao-geral' normally, 'clientes'
  // with soAtende. A known but forbidden id is kept, so that the notice below can explain it.
  const secao =
    TODAS_AS_SECOES.find(({ id }) => id === pedida) ??
    TODAS_AS_SECOES.find(({ daPlataforma }) => !(daPlataforma && soAtende))!
  const { id, Conteudo, daPlataforma } = secao
  return (
    <MolduraDoPainel secao={id} selos={selos} aoEscolher={nova => void navegar(enderecoDaSecao(nova))}>
      {daPlataforma && soAtende ? (
        <Aviso gravidade="info">Só a equipe que cuida de todos os clientes abre esta seção.</Aviso>
      ) : (
        <Suspense fallback={<Esqueleto linhas={5} altura="h-12" />}>{Conteudo && <Conteudo />}</Suspense>
      )}
    </MolduraDoPainel>
  )
}
