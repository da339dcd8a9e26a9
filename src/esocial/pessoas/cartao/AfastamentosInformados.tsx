/*
 * Lists the S-2230 events of a person in the current environment and offers to correct each one or
 * inform its end. An absence may be spread over separate events, so the code joins them by the
 * origin and id at the end of referencia.fato. What can be edited here goes to the parent through
 * aoAbrir; the rest opens as an event in the central.
 */
import { DOENCA, FERIAS } from '@/cadastro/esocial/codigosDeAfastamento'
import { estaDePe } from '@/cadastro/esocial/situacoes'
import { diaBr } from '@/data/calendario/textos'
import { Botao } from '@/data/ui/pagina/Botao'
import { terminoInformado } from '../../afastamentos/entradaDoAfastamento'
import { SeloDoEvento } from '../../central/pecas'
import type { PropsDaAba } from '../../central/useCentral'
import type { PropsDaPessoa } from '../usePessoaNoEsocial'
import { doAmbiente, type EventoDaPessoa } from '../vinculo'
import type { AfastamentoAberto } from './JanelaDoAfastamento'
import { LISTA, Linha } from './LinhaDoAfastamento'

/**
 * A fato ending in "/afast:central:abc" gives ['central', 'abc']. Anything else gives an empty
 * list, so both parts come out undefined.
 */
const origemDe = ({ referencia }: EventoDaPessoa) =>
  /\/afast:(\w+):([^/]+)$/.exec(referencia?.fato ?? '')?.slice(1) ?? []

function frase({ entrada: { inicio, fim } = {} }: EventoDaPessoa): string {
  // Worked out even without a start, but used below only when there is one.
  const tipo = inicio?.codMotAfast === FERIAS ? 'Férias' : `Motivo ${inicio?.codMotAfast}`
  // An event with both parts reads "Férias desde … até …"; one that brings only the end reads
  // "Término até …".
  return `${inicio ? `${tipo} desde ${diaBr(inicio.dtIniAfast)}` : 'Término'}${fim ? ` até ${diaBr(fim.dtTermAfast)}` : ''}`
}

type Props = PropsDaPessoa & PropsDaAba & { aoAbrir: (afastamento: AfastamentoAberto) => void }

export function AfastamentosInformados({ pessoa: { eventos, ambiente }, central, aoAbrir }: Props) {
  const informados = doAmbiente(eventos, ambiente).filter(evento => evento.codigo === 'S-2230' && estaDePe(evento))
  // Turning the pairs into text compares them by content, as in "central,abc"; two arrays compared
  // directly would never be equal.
  const doMesmo = (evento: EventoDaPessoa) => informados.filter(um => `${origemDe(um)}` === `${origemDe(evento)}`)
  function abrir(evento: EventoDaPessoa, modo: 'retificar' | 'encerrar') {
    const [origem, afastamentoId] = origemDe(evento)
    // Only absences born in the central are edited in this window. Any other origin, or none
    // recognised, opens the event itself.
    if (origem !== 'central') return central.abrirEvento(evento)
    // O início e o término podem ter ido em eventos separados.
    const entradas = [evento, ...doMesmo(evento)].map(({ entrada }) => entrada)
    // The clicked event comes first in the list, so its own start wins over that of another event
    // of the same absence.
    const inicio = entradas.find(entrada => entrada?.inicio)?.inicio
    const fim = terminoInformado(evento, informados) ?? ''
    // When no start is found, the window opens with an empty date and DOENCA as the reason. The
    // remaining fields of the start go along unchanged, so a correction does not lose them.
    const { dtIniAfast = '', codMotAfast = DOENCA, ...resto } = inicio ?? {}
    // The id is certain here: the origin is 'central', and the pattern only matches when both
    // parts are there.
    aoAbrir({ ...resto, modo, afastamentoId: afastamentoId!, codMotAfast, inicio: dtIniAfast, fim })
  }
  return (
    <ul className={LISTA}>
      {informados.map(evento => {
        // False when the end is already informed, undefined when the origin is not recognised, and
        // otherwise the name of the origin. That name decides the row: 'central' gets the button
        // to inform the end, and 'escala_zerada' gets a note instead.
        const semFim = !terminoInformado(evento, informados) && origemDe(evento)[0]
        const botao = (modo: 'retificar' | 'encerrar', rotulo: string) => (
          <Botao variante="escritorio" onClick={() => abrir(evento, modo)}>
            {rotulo}
          </Botao>
        )
        return (
          <Linha
            key={evento.id}
            apoio={semFim === 'escala_zerada' && 'o término sai quando a escala zerada for encerrada (Escalas)'}
            acoes={
              <>
                <SeloDoEvento evento={evento} />
                {botao('retificar', 'Corrigir')}
                {semFim === 'central' && botao('encerrar', 'Informar o término')}
              </>
            }
          >
            {frase(evento)}
          </Linha>
        )
      })}
    </ul>
  )
}
