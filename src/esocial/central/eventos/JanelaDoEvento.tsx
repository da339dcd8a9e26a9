/*
 * Shows one event in a window: what is happening to it, its deadline, its data, the actions on it
 * and the raw return. JanelaDoEvento reads the document by id and passes it to Resposta, Prazo and
 * Dados, which derive their own texts. The actions come from acoesDoEvento once and are used
 * twice, as footer buttons and as the reasons printed under the data. A click goes back to the
 * central through pedir, so nothing is written from here.
 */
import type { ReactNode } from 'react'
import { registroDoMes } from '@/cadastro/esocial/competencia'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { dataHoraBr, mesBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCpf } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { EventoEsocial } from '../../tipos'
import { rotuloDoEvento } from '../../vocabulario'
import { type AcaoDoEvento, acoesDoEvento } from '../acoesDoEvento'
import { useEsperados } from '../fila/useEsperados'
import { fraseDaEspera, fraseDaRetentativa, mensagemDoGoverno, ocorrenciaDaRecusa } from '../frases'
import { LinkDeCorrecao } from '../LinkDeCorrecao'
import { ListaDePendencias } from '../ListaDePendencias'
import { ondeCorrigirOEvento } from '../mensagens'
import { Totalizadores } from '../mes/Totalizadores'
import { useRegistrosDosMeses } from '../mes/useRegistrosDosMeses'
import { SeloDoAmbiente, SeloDoEvento } from '../pecas'
import { juntarPendencias } from '../pendencias'
import { QuadroDoPrazo, usePrazoDoEvento } from '../prazo'
import type { PropsDaAba } from '../useCentral'

/**
 * The central is needed beside the event because the open events are looked up there.
 */
type ComEvento = PropsDaAba & { evento: EventoEsocial }

function Resposta({ central, evento }: ComEvento) {
  const esperando = evento.situacao === 'aguardando_dependencia'
  // Runs on every render, as hooks must, and gets an empty list when the event waits for nothing.
  const esperados = useEsperados(esperando ? [evento] : [], central.abertos)
  if (esperando) return <Aviso gravidade="info">{fraseDaEspera(evento, esperados)}</Aviso>
  const recusado = evento.situacao === 'rejeitado'
  // A queued event talks about its next attempt; other situations reaching this point use the
  // government's message. An empty phrase shows no notice, and the correction link goes with it.
  const frase = evento.situacao === 'na_fila' ? fraseDaRetentativa(evento, agoraEmISO()) : mensagemDoGoverno(evento)
  const atalho = ondeCorrigirOEvento(evento, ocorrenciaDaRecusa(evento))
  const corrigir = atalho && <LinkDeCorrecao atalho={atalho} />
  return (
    frase && (
      <Aviso gravidade={recusado ? 'impede' : 'atencao'} acoes={corrigir}>
        {frase}
      </Aviso>
    )
  )
}

/**
 * Looks up the payroll record of the month given by antesDaFolha, for the same company and
 * ambiente as the event. Without such a month the list of months is empty and the month key is '',
 * which keeps the hook order the same in both cases.
 */
function Prazo({ evento }: { evento: EventoEsocial }) {
  const mes = usePrazoDoEvento(evento)?.antesDaFolha
  const { data } = useRegistrosDosMeses(mes ? [mes] : [])
  const folha = registroDoMes(data, mes ?? '', evento.empresaId ?? '', evento.ambiente)
  return <QuadroDoPrazo evento={evento} situacaoDaFolha={folha?.situacao} />
}

/**
 * Builds label and value pairs and drops the rows whose value is falsy, so optional fields need no
 * condition of their own. The rows appear in the order written here.
 */
function Dados({ evento }: { evento: EventoEsocial }) {
  const { referencia, recibo, ambiente, aprovadoEm, aprovadoPorNome } = evento
  // Suffixes are added only after the value is known to exist where a lone suffix would otherwise
  // keep an empty row alive, as with Recibo. A missing versao counts as 1, and version 2 of a
  // retificacao reads "2 (retificação)".
  const linhas: Record<string, ReactNode> = {
    Situação: <SeloDoEvento evento={evento} />,
    Ambiente: <SeloDoAmbiente ambiente={ambiente} />,
    CPF: referencia?.cpf && formatarCpf(referencia.cpf),
    Matrícula: referencia?.matricula,
    Competência: mesBr(evento.competencia) || evento.competencia,
    Versão: `${evento.versao ?? 1}${evento.operacao === 'retificacao' ? ' (retificação)' : ''}`,
    Recibo: recibo && `${recibo}${ambiente === 'falso' ? ' (de ensaio, sem valor)' : ''}`,
    'Id do evento': evento.idEvento,
    Protocolo: evento.protocolo,
    'Criado em': dataHoraBr(evento.criadoEm),
    'Aprovado em': aprovadoEm && [dataHoraBr(aprovadoEm), aprovadoPorNome].filter(Boolean).join(', por '),
    'Aceito em': evento.aceitoEm && dataHoraBr(evento.aceitoEm),
    Motivo: evento.motivo,
  }
  return (
    <dl className="grid gap-x-6 gap-y-2 text-sm sm:grid-cols-2">
      {Object.entries(linhas).map(
        ([rotulo, valor]) =>
          valor && (
            <div key={rotulo} className="min-w-0">
              <dt className="text-xs text-slate-600">{rotulo}</dt>
              <dd className="break-words text-slate-900 tabular-nums">{valor}</dd>
            </div>
          ),
      )}
    </dl>
  )
}

/**
 * Danger is tested first, so a dangerous action keeps that look whatever its name.
 */
const varianteDa = ({ acao, perigosa }: AcaoDoEvento) =>
  perigosa ? 'perigo' : acao === 'aprovar' || acao === 'reenviar' ? 'primario' : 'secundario'

export function JanelaDoEvento({
  central,
  eventoId,
  aoFechar,
}: PropsDaAba & { eventoId: string; aoFechar: () => void }) {
  const { data: evento } = useDoc<EventoEsocial>(COLECOES_DO_ESOCIAL.eventos, eventoId)
  // Until there is a document the window is not drawn; the hook stays above this return.
  if (!evento) return null
  const acoes = acoesDoEvento(evento, central.podeAgir)
  // toReversed copies, so the buttons run backwards while the reasons below keep the order of
  // acoes. An action that cannot be taken stays visible but disabled, and its reason, when given,
  // is printed once even if several actions share it.
  const botoes = acoes.toReversed().map(acao => (
    <Botao
      key={acao.acao}
      variante={varianteDa(acao)}
      disabled={!acao.pode}
      onClick={() => {
        // The event was captured when this handler was created, so pedir still receives it after
        // the window is told to close.
        aoFechar()
        central.pedir(acao.acao, [evento])
      }}
    >
      {acao.rotulo}
    </Botao>
  ))
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={rotuloDoEvento(evento.codigo)}
      subtitulo={evento.rotulo}
      footer={botoes.length > 0 && botoes}
    >
      <div className="flex flex-col gap-4">
        <Resposta central={central} evento={evento} />
        <Prazo evento={evento} />
        <Dados evento={evento} />
        {[...new Set(acoes.flatMap(({ porque }) => porque || []))].map(porque => (
          <p key={porque} className="text-xs text-slate-600">
            {porque}
          </p>
        ))}
      </div>
      {estaEmAberto(evento) && !!evento.avisos?.length && (
        <BlocoDaJanela titulo="Para conferir">
          <ListaDePendencias pendencias={juntarPendencias([], evento.avisos)} />
        </BlocoDaJanela>
      )}
      {evento.situacao === 'aceito' && <Totalizadores eventoId={evento.id} />}
      {!!evento.ocorrencias?.length && (
        <BlocoDaJanela titulo="O retorno, como veio">
          {evento.ocorrencias.map(({ codigo, descricao, localizacao }) => (
            <p key={`${codigo} ${descricao} ${localizacao}`} className="mb-2 text-sm break-words text-slate-700">
              <b className="font-medium">{codigo}</b> — {descricao}
              <span className="block text-xs break-all text-slate-600">{localizacao}</span>
            </p>
          ))}
        </BlocoDaJanela>
      )}
    </Janela>
  )
}
