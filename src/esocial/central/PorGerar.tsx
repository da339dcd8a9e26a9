/*
 * Lists the events still waiting to be generated, each with what is missing and a link to where
 * that is corrected. Where soNoSiteDoGoverno holds for an event, the row also offers JaInformei,
 * whose callback sends the event's id to the server action alteracaoInformada. Rows appear in
 * portions, through useAosPoucos.
 */
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { type EventoPorGerar, soNoSiteDoGoverno } from '../porGerar'
import { rotuloDoEvento } from '../vocabulario'
import { JaInformei } from './JaInformei'
import { LinkDeCorrecao } from './LinkDeCorrecao'
import { useAosPoucos } from './pecas'
import type { PropsDaAba } from './useCentral'

/**
 * The server module enters only as a type, which is erased on build, so the screen gets the typed
 * answer without pulling server code into its bundle.
 */
const informar = (porGerarId: string) =>
  pedirAoEsocial<typeof import('../admissao/servidor/alteracaoInformada.acao')>({
    acao: 'alteracaoInformada',
    porGerarId,
  })

interface Props extends PropsDaAba {
  eventos: readonly EventoPorGerar[]
  /**
   * Hides the name in each row and leaves the event label; the JaInformei text still uses
   * um.rotulo.
   */
  semNome?: boolean
}

/** O que falta a cada um, ao lado do lugar em que se corrige. O rascunho nasce sozinho quando nada faltar. */
export function ListaDoPorGerar({ central, eventos, semNome }: Props) {
  const { aVista, mostrarMais } = useAosPoucos(eventos)
  return (
    <ul className="divide-y divide-slate-100 text-sm">
      {aVista.map(um => (
        <li key={um.id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2">
          <div className="flex min-w-40 flex-1 flex-col gap-1">
            <p className="flex flex-wrap gap-x-2">
              {!semNome && <span className="font-medium text-slate-900">{um.rotulo || '—'}</span>}
              <span className="text-slate-600">{rotuloDoEvento(um.codigo)}</span>
            </p>
            <ul className="flex flex-col gap-0.5 text-slate-800">
              {um.faltas.map(({ chave, oQueFalta, onde }) => (
                <li key={chave} className="flex flex-wrap items-baseline gap-x-2">
                  {oQueFalta} {onde && <LinkDeCorrecao atalho={onde} />}
                </li>
              ))}
            </ul>
          </div>
          {soNoSiteDoGoverno(um) && (
            <JaInformei central={central} oQue={`A alteração de ${um.rotulo}`} informar={() => informar(um.id)} />
          )}
        </li>
      ))}
      {mostrarMais}
    </ul>
  )
}
