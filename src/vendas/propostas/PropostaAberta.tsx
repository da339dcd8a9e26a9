/*
 * Loads everything one proposal needs and then hands over to EditorDaProposta. It reads the saved
 * proposal, the open leads, the linked lead and the shared sources, and shows a skeleton or an
 * error until the first complete load. What should be poured into the form, from the comparison, a
 * duplicate or a lead, is worked out by trazer, which the editor receives as a function.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { ETAPAS_ABERTAS } from '@/cadastro/clientes/lead/tipos'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { levarDoComparador } from './levarDoComparador'
import { propostaDoLead } from './novaProposta'
import type { FormularioDaProposta } from './salvarProposta'
import { EditorDaProposta, type Trazido } from './tela/EditorDaProposta'
import { useFontesDaProposta } from './tela/useFontesDaProposta'

/** No lugar do id, enquanto não se grava. */
export const NOVA = 'nova'
/**
 * Built once at module level, so each render passes the same query object to useCollection.
 */
const LEADS_ABERTOS = onde('etapa', 'in', [...ETAPAS_ABERTAS])

export interface Chegada {
  /** A proposta a que isto se aplica; cada chegada a uma nova é outra. */
  para: string
  /**
   * Arrival counter, which lets two arrivals at a new proposal be told apart although both have
   * para equal to NOVA.
   */
  vez: number
  trazido?: Trazido
  doComparador?: string
}

interface Props {
  id: string
  chegada: Chegada | null
  /** O lead de que a proposta nova parte. */
  leadId: string | null
  aoVoltar: () => void
  aoGravarNova: (id: string) => void
  aoDuplicar: (trazido: Trazido) => void
}

export function PropostaAberta({ id, chegada, leadId, ...gestos }: Props) {
  const fontes = useFontesDaProposta()
  // A new proposal has no document yet, so null is passed in place of its id.
  const { data: guardada, carregando, erro: falha, semCopia } = useDoc('propostas', id === NOVA ? null : id)
  const { data: abertos, carregando: lendoLeads } = useCollection('oportunidades', LEADS_ABERTOS)
  const { data: doLead, carregando: lendoLead } = useDoc(
    'oportunidades',
    leadId ?? guardada?.oportunidadeId ?? chegada?.trazido?.mudanca.oportunidadeId,
  )
  // The linked lead may have left the open stages and so be absent from the query; it is appended
  // in that case, and the id check prevents a duplicate.
  const leads = useMemo(
    () => (doLead && !abertos.some(lead => lead.id === doLead.id) ? [...abertos, doLead] : abertos),
    [abertos, doLead],
  )
  // Depois de aberta, uma leitura que recomeça (um colega trocou o lead) não fecha o que se está escrevendo.
  const [abriu, setAbriu] = useState(false)
  const erro = (falha && mensagemDeErro(falha, 'ler a proposta')) || fontes.erro
  // Setting state during render makes React render again at once, and the !abriu guard stops it
  // from looping. From then on neither loading nor an error replaces the editor.
  if (!abriu && !erro && !(carregando || lendoLeads || lendoLead || fontes.carregando)) setAbriu(true)
  if (!abriu)
    return <Pagina>{erro ? <ErroComTentar mensagem={erro} /> : <Esqueleto linhas={6} altura="h-24" />}</Pagina>
  // Reached only after opening, so a missing document here means not found rather than still
  // loading.
  if (id !== NOVA && !guardada)
    return (
      <Pagina>
        <Vazio
          titulo={porQueNaoAparece(
            { semCopia },
            'esta proposta',
            'Esta proposta não existe, ou o seu acesso não a mostra',
          )}
          acao={<Botao onClick={gestos.aoVoltar}>Ver as propostas</Botao>}
        />
      </Pagina>
    )
  // The first source that yields something wins: the comparison, then a duplicate, then the lead.
  // A comparison that gives nothing falls through to the next, and null means there is nothing to
  // bring. It needs the open form because the comparison is applied to the posts already in it.
  function trazer(aberta: FormularioDaProposta, regimeTravado: boolean): Trazido | null {
    const { empresas, clientes, regras } = fontes
    const escala =
      chegada?.doComparador && levarDoComparador(chegada.doComparador, aberta, { regras, empresas, regimeTravado })
    if (escala) return escala
    if (chegada?.trazido) return chegada.trazido
    return leadId && doLead ? { mudanca: propostaDoLead(doLead, clientes), avisos: [] } : null
  }
  return <EditorDaProposta guardada={guardada} trazer={trazer} fontes={fontes} leads={leads} {...gestos} />
}
