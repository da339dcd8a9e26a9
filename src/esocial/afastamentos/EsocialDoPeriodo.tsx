/*
 * Shows what has been reported to eSocial about one zeroed-schedule period and offers a button for
 * what is still owed. The outer component checks the user's rights and the period's reason first,
 * so the inner one, with its reads, mounts only when there is something to show. The inner one
 * filters the person's events down to this period, works out whether a start or an end is missing,
 * and asks the server to generate it as a draft.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { ambienteDoEsocial, type ConfigDoEsocial } from '@/cadastro/esocial/ambiente'
import { codigoDeAfastamentoDaEscalaZerada } from '@/cadastro/esocial/codigosDeAfastamento'
import { acompanhaOEsocial, cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import type { PeriodoZerado } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import type { EventoEsocial } from '../tipos'
import { situacoesDoEvento } from '../vocabulario'
import { ehDoAfastamento } from './entradaDoAfastamento'

interface Props {
  periodo: PeriodoZerado
  funcionarioId: string
}

/**
 * An event with a start reads as a leave even if it also carries the end; 'Término' is for one
 * that has no start.
 */
const oQueInforma = ({ entrada, operacao }: EventoEsocial): string =>
  `${entrada?.inicio ? 'Afastamento' : 'Término'}${operacao === 'retificacao' ? ' (retificação)' : ''}`

/**
 * The hooks come before the early returns, because React needs them called in the same order on
 * each render.
 */
function EventosDoPeriodo({ periodo, funcionarioId, podeGerar }: Props & { podeGerar: boolean }) {
  const avisar = useToast()
  const [gerando, setGerando] = useState(false)
  const ficha = useDoc('funcionarios', funcionarioId)
  const configs = useCollection<ConfigDoEsocial>(COLECOES_DO_ESOCIAL.config)
  const daPessoa = useCollection<EventoEsocial>(
    COLECOES_DO_ESOCIAL.eventos,
    onde('referencia.funcionarioId', '==', funcionarioId),
  )
  const empresaId = ficha.data?.empresaId
  if (daPessoa.erro) return <p className="text-slate-600">Não consegui ler o eSocial deste período.</p>
  // Nothing is drawn while loading; otherwise 'ainda não foi gerado' and the button would appear
  // before the events arrive.
  if (!empresaId || configs.carregando || daPessoa.carregando) return null
  const ambiente = ambienteDoEsocial(configs.data.find(({ id }) => id === empresaId))
  // Events of another environment don't count, nor do those neither open nor accepted: after a
  // refusal, the period shows as not generated and can be asked for again.
  const eventos = daPessoa.data
    .filter(evento => evento.ambiente === ambiente && ehDoAfastamento(evento, 'escala_zerada', periodo.id))
    .filter(evento => estaEmAberto(evento) || evento.situacao === 'aceito')
    .sort((a, b) => String(a.criadoEm).localeCompare(String(b.criadoEm)))
  // A cancelled period still shows the events it left behind; with none, there is nothing to say.
  if (periodo.canceladoEm && !eventos.length) return null
  if (ambiente === 'desligado')
    return <p className="text-slate-600">eSocial: desligado nesta empresa; o afastamento (S-2230) não sai por aqui.</p>
  // While the period is open, one event is enough. Once it has an end, some event must carry an
  // end too: a leave sent with just its start, then closed on the 30th, makes this true again and
  // the button reads 'Informar o término'. A cancelled period owes nothing new.
  const falta = !periodo.canceladoEm && !eventos.some(({ entrada }) => !periodo.fim || entrada?.fim)

  const gerar = async () => {
    setGerando(true)
    try {
      const [referencia, origem] = [
        { tipo: 'pessoa', funcionarioId },
        { tipo: 'escala_zerada', periodoId: periodo.id },
      ]
      // The import is of a type alone, so the server module's code does not enter the browser
      // bundle.
      await pedirAoEsocial<typeof import('../eventos/servidor/gerar.acao')>({
        acao: 'gerar',
        codigo: 'S-2230',
        empresaId,
        referencia,
        origem,
      })
      avisar('Afastamento gerado como rascunho na Central do eSocial. Aprove em Pede ação para enviar.')
    } catch (erro) {
      avisar(mensagemDoErroDoEsocial(erro), 'error')
    } finally {
      // Runs after success and failure alike, so a refused request leaves the button usable for
      // another try.
      setGerando(false)
    }
  }

  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <span className="font-medium text-slate-900">eSocial (S-2230)</span>
      {!eventos.length && <span>ainda não foi gerado</span>}
      {eventos.map(evento => (
        <span key={evento.id} className="flex items-center gap-1.5">
          {oQueInforma(evento)}
          <Selo tom={situacoesDoEvento[evento.situacao].tom}>{situacoesDoEvento[evento.situacao].rotulo}</Selo>
        </span>
      ))}
      {falta && podeGerar && (
        <Botao variante="secundario" disabled={gerando} onClick={gerar}>
          {eventos.length ? 'Informar o término' : 'Gerar o afastamento'}
        </Botao>
      )}
      <LinkDeRota to={`/app/esocial?aba=pessoas&pessoa=${funcionarioId}`}>Abrir na Central</LinkDeRota>
    </div>
  )
}

/** O que o governo sabe de uma escala zerada; nada, se o motivo dela não é afastamento. */
export function EsocialDoPeriodo(props: Props) {
  // Following eSocial is enough to see the events; the button needs the right tested by
  // cuidaDoEsocial.
  const { ator } = useAuth()
  if (!ator || !acompanhaOEsocial(ator) || !codigoDeAfastamentoDaEscalaZerada(props.periodo.motivo)) return null
  return <EventosDoPeriodo {...props} podeGerar={cuidaDoEsocial(ator)} />
}
