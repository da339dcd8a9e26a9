/*
 * Shows an event invitation opened from a link, recognises the person by face and takes their
 * answer. The event is loaded first; a face reading is then sent to the server, which returns the
 * person, asks for a CPF to settle a doubt, or does not recognise the face. The `passe` that comes
 * with the person goes along with the later requests to answer and to complete the registration.
 * The page component holds the event, the person and the typed details, and its children call back
 * into it, so what is on screen follows from that state.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useCallback, useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { diaBr } from '@/data/calendario/textos'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { formatarCpf } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { mensagemDoLink } from '@/sessao/erros/frases'
import { camposExtrasPara, semResposta } from '../ajustes/cadastroExigido'
import { CamposQueFaltam, type RespostasDaPagina } from './CamposQueFaltam'
import type { ItemQueFalta } from './dadosQueFaltam'
import type { RespostaAoConvite } from './respostaAoConvite'
import { ROSTO_NAO_CONFERE, textoDaPagina } from './textosDaPagina'
import { useReconhecimento } from './useReconhecimento'

const conviteDoEvento = noServidor<typeof import('./servidor/conviteDoEvento.funcao')>('conviteDoEvento')

type Resposta = Awaited<ReturnType<typeof conviteDoEvento>>
type Pagina = Extract<Resposta, { acao: 'abrir' }>
/**
 * Just the recognised branch, the one this page reads `passe`, `situacao` and `faltam` from.
 */
type Pessoa = Extract<Resposta, { acao: 'identificar'; reconhecido: true }>

/**
 * Fixed to UTC to match the noon UTC date built below, so the weekday does not shift with the time
 * zone of the phone.
 */
const SEMANA = new Intl.DateTimeFormat('pt-BR', { weekday: 'long', timeZone: 'UTC' })

/** "Sábado, 21/03/2026" */
function dataDoConvite(data: string): string {
  // An empty date would make an invalid `Date`, and `format` throws on those.
  if (!data) return ''
  const semana = SEMANA.format(new Date(`${data}T12:00:00Z`))
  // The formatter gives the weekday in lower case: "2026-03-21" comes out as "sábado", and only
  // its first letter is raised.
  return `${semana.charAt(0).toUpperCase()}${semana.slice(1)}, ${diaBr(data)}`
}

/**
 * With nothing typed both lists are empty, `some` gives false and no request to complete the
 * registration follows the answer.
 */
const preencheuAlgo = ({ digitados, extras }: RespostasDaPagina): boolean =>
  [...Object.values(digitados), ...Object.values(extras)].some(resposta => !semResposta(resposta))

/**
 * Arrival 17:00, start 18:00 and end 23:00 give "das 18:00 às 23:00 · apresentação às 17:00".
 * Without a start time the end is not shown either, and with no times at all the result is an
 * empty string.
 */
function horarios({ horaChegada, horaInicio, horaFim }: Pagina['evento']): string {
  const turno = horaInicio && `das ${horaInicio}${horaFim ? ` às ${horaFim}` : ''}`
  return [turno, horaChegada && `apresentação às ${horaChegada}`].filter(Boolean).join(' · ')
}

export function ConfirmarConvitePage() {
  const { orgId = '', eventoId = '', token = '' } = useParams()
  const [pagina, setPagina] = useState<Pagina | null>(null)
  const [pessoa, setPessoa] = useState<Pessoa | null>(null)
  const [lendo, setLendo] = useState(false)
  const [conferindo, setConferindo] = useState(false)
  /** O rosto lido que sozinho não bastou: o CPF diz qual dos parecidos é. */
  const [incerto, setIncerto] = useState<number[] | null>(null)
  const [erro, setErro] = useState('')
  // Kept here and not in the form that edits it, because sending the answer to the invitation also
  // sends these details.
  const [respostas, setRespostas] = useState<RespostasDaPagina>({ digitados: {}, extras: {} })
  const [erroDosDados, setErroDosDados] = useState('')
  const convite = { orgId, eventoId, token }
  // Used on arrival and again after a failed answer. It handles its own rejection, so awaiting it
  // does not throw; a failure only sets `erro`. It must stay memoised, since the effect below
  // depends on its identity and would otherwise reload on each render.
  const abrir = useCallback(
    () =>
      conviteDoEvento({ orgId, eventoId, token, pedido: { acao: 'abrir' } }).then(
        resposta => resposta.acao === 'abrir' && setPagina(resposta),
        falha => setErro(mensagemDoLink(falha)),
      ),
    [orgId, eventoId, token],
  )
  useEffect(() => {
    void abrir()
  }, [abrir])

  // Runs first with the face alone and, if that leaves a doubt, a second time with the same
  // reading plus the CPF.
  async function identificar(descriptor: number[], cpf?: string) {
    // Takes the camera view off the screen before the request goes out.
    setLendo(false)
    setConferindo(true)
    setErro('')
    try {
      const resposta = await conviteDoEvento({ ...convite, pedido: { acao: 'identificar', descriptor, cpf } })
      if (resposta.acao !== 'identificar') return
      if (resposta.reconhecido) {
        setPessoa(resposta)
        // Clearing the doubtful reading removes the CPF form. When the request throws, the reading
        // is left as it was, so a person who was typing a CPF can try again without another face
        // reading.
        setIncerto(null)
      } else if (resposta.pedeCpf) setIncerto(descriptor)
      else {
        setIncerto(null)
        // With the reading cleared and no person set, the start button returns next to this
        // message.
        setErro(ROSTO_NAO_CONFERE)
      }
    } catch (falha) {
      setErro(mensagemDoLink(falha))
    } finally {
      setConferindo(false)
    }
  }

  // Catches its own failure and puts it in `erroDosDados`, so trouble with these details does not
  // make an answer that was already accepted look refused.
  async function completar(passe: string) {
    setErroDosDados('')
    try {
      const feita = await conviteDoEvento({ ...convite, pedido: { acao: 'completar', passe, ...respostas } })
      // The function form matters: when this runs right after an answer, the `pessoa` in this
      // closure still has the old `situacao`. Starting from the latest state replaces `faltam` and
      // keeps the new situation.
      if (feita.acao === 'completar') setPessoa(dela => dela && { ...dela, faltam: feita.faltam })
    } catch (falha) {
      setErroDosDados(mensagemDoLink(falha))
    }
  }

  // Until the event arrives, `erro` can only come from loading it, so it takes the place of the
  // skeleton.
  if (!pagina)
    return (
      <PaginaDoLink titulo="Convite de trabalho">
        {erro ? <Aviso gravidade="impede">{erro}</Aviso> : <Esqueleto linhas={4} />}
      </PaginaDoLink>
    )
  const { evento, marca } = pagina
  const texto = textoDaPagina(pagina.textos, { empresa: marca.nome, nome: pessoa?.nome ?? '' })
  return (
    <PaginaDoLink marca={marca} titulo={texto('linkConviteTitulo')}>
      {pagina.cancelado && <Aviso gravidade="impede">Este evento foi cancelado.</Aviso>}
      <section className="rounded-lg bg-slate-50 p-4 text-sm">
        <p className="font-semibold text-slate-900">
          {evento.localNome}
          {evento.nome && ` (${evento.nome})`}
        </p>
        <p className="text-slate-700">{dataDoConvite(evento.data)}</p>
        {!pagina.cancelado && <p className="text-slate-700 tabular-nums">{horarios(evento)}</p>}
        {!pagina.cancelado && evento.descricaoConvite && (
          <p className="mt-2 whitespace-pre-line text-slate-700">{evento.descricaoConvite}</p>
        )}
      </section>
      {!pagina.aberto && !pagina.cancelado && <Aviso gravidade="info">Este evento não recebe mais respostas.</Aviso>}
      {pagina.aberto && !pessoa && !lendo && !incerto && (
        <>
          <p className="text-sm text-slate-700">{texto('linkConviteAbertura')}</p>
          <Botao className="min-h-12" disabled={conferindo} onClick={() => setLendo(true)}>
            {conferindo ? 'Conferindo o seu rosto…' : 'Responder com o meu rosto'}
          </Botao>
        </>
      )}
      {lendo && (
        <Reconhecimento
          aoLer={descriptor => void identificar(descriptor)}
          aoFalhar={frase => {
            // Leaving the reading step brings the start button back, so the person can try again.
            setLendo(false)
            setErro(frase)
          }}
          aoVoltar={() => setLendo(false)}
        />
      )}
      {incerto && <PedidoDeCpf conferindo={conferindo} aoInformar={cpf => void identificar(incerto, cpf)} />}
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      {pessoa && (
        <>
          <RespostaDaPessoa
            pessoa={pessoa}
            texto={texto}
            responder={async resposta => {
              setErro('')
              try {
                const { data, horaInicio = '', localNome } = evento
                // The answer carries the date, start time and place that were on screen when the
                // person answered. A missing start time goes as an empty string.
                const quando = { data, horaInicio, localNome }
                // `as const` keeps the literal type; in a separate variable `acao` would widen to
                // `string` and no longer match the request union.
                const pedido = { acao: 'responder' as const, passe: pessoa.passe, quando, resposta }
                const feita = await conviteDoEvento({ ...convite, pedido })
                if (feita.acao === 'responder') setPessoa({ ...pessoa, situacao: feita.situacao })
                // Quem responde fecha a página: o que preencheu vai junto.
                if (preencheuAlgo(respostas)) await completar(pessoa.passe)
              } catch (falha) {
                // Reloads first, so the event on screen is up to date, and sets the message
                // afterwards. In the other order, a failed reload would replace the reason the
                // answer failed.
                await abrir()
                setErro(mensagemDoLink(falha))
              }
            }}
          />
          <CompletarCadastro
            pessoa={pessoa}
            pagina={pagina}
            respostas={respostas}
            aoMudar={setRespostas}
            erro={erroDosDados}
            completar={() => completar(pessoa.passe)}
          />
        </>
      )}
    </PaginaDoLink>
  )
}

interface PropsDoReconhecimento {
  aoLer: (descriptor: number[]) => void
  aoFalhar: (frase: string) => void
  aoVoltar: () => void
}

/**
 * The hook drives the reading and reports through the two callbacks; this component only shows the
 * video and the current message.
 */
function Reconhecimento({ aoLer, aoFalhar, aoVoltar }: PropsDoReconhecimento) {
  const { videoRef, mensagem } = useReconhecimento(aoLer, aoFalhar)
  return (
    <div className="mx-auto flex w-full max-w-sm flex-col gap-3">
      <VisorDoRosto videoRef={videoRef} emPe />
      <Dito className="min-h-12 text-center font-medium">{mensagem}</Dito>
      <Botao variante="secundario" onClick={aoVoltar}>
        Voltar
      </Botao>
    </div>
  )
}

function PedidoDeCpf({ conferindo, aoInformar }: { conferindo: boolean; aoInformar: (cpf: string) => void }) {
  const [cpf, setCpf] = useState('')
  return (
    <form
      className="flex flex-col gap-3"
      onSubmit={evento => {
        evento.preventDefault()
        // An empty field sends nothing. Other input goes on as typed and formatted, and the
        // server's reply decides what comes next.
        if (cpf) aoInformar(cpf)
      }}
    >
      <CampoForm label="Seu CPF" hint="O rosto sozinho não bastou para termos certeza.">
        <CampoTexto inputMode="numeric" value={cpf} aoMudar={novo => setCpf(formatarCpf(novo))} />
      </CampoForm>
      <Botao type="submit" disabled={conferindo}>
        Continuar
      </Botao>
    </form>
  )
}

interface PropsDaResposta {
  pessoa: Pessoa
  texto: ReturnType<typeof textoDaPagina>
  responder: (resposta: RespostaAoConvite) => Promise<void>
}

/**
 * Maps a given answer to the key of the page text that acknowledges it.
 */
const JA_RESPONDEU = { confirmado: 'linkConviteConfirmado', recusado: 'linkConviteRecusado' } as const

function RespostaDaPessoa({ pessoa, texto, responder }: PropsDaResposta) {
  const { situacao } = pessoa
  const [motivo, setMotivo] = useState('')
  // Declining takes two clicks: the first opens the optional reason field and hides the confirm
  // button, the second sends the refusal.
  const [recusando, setRecusando] = useState(false)
  const [enviando, setEnviando] = useState(false)
  // Starts on the first function offered. With a single function the selector is not drawn, so
  // this initial value is what gets sent.
  const [funcao, setFuncao] = useState(situacao.situacao === 'pode-se-oferecer' ? (situacao.funcoes[0] ?? '') : '')
  // `responder` deals with its own failures, so the lines after it run either way: the button is
  // released and the reason field closes. The typed reason stays in state and reappears if the
  // person declines again.
  async function enviar(resposta: RespostaAoConvite) {
    setEnviando(true)
    await responder(resposta)
    setRecusando(false)
    setEnviando(false)
  }
  // The three situations without an assignment return early. Past them the person is on the team,
  // and `funcao` and `confirmacao` can be read.
  if (situacao.situacao === 'fora')
    return (
      <Aviso gravidade="info">
        {pessoa.nome}, você não está na equipe deste evento. Se acha que deveria estar, fale com a coordenação.
      </Aviso>
    )
  if (situacao.situacao === 'na-fila') return <Aviso gravidade="certo">{texto('linkConviteDisponivel')}</Aviso>
  if (situacao.situacao === 'pode-se-oferecer') {
    // Someone with no matching function gets an explanation instead of a button that would send an
    // empty one.
    if (!situacao.funcoes.length)
      return <Aviso gravidade="info">{pessoa.nome}, este evento não tem vaga nas suas funções.</Aviso>
    return (
      <div className="flex flex-col gap-3">
        <p className="font-medium text-slate-900">{pessoa.nome}, você pode trabalhar neste evento?</p>
        {situacao.funcoes.length > 1 && (
          <CampoForm label="Em que função">
            <Selecao value={funcao} opcoes={situacao.funcoes} aoEscolher={setFuncao} />
          </CampoForm>
        )}
        <Botao className="min-h-12" disabled={enviando} onClick={() => void enviar({ resposta: 'disponivel', funcao })}>
          Eu posso trabalhar
        </Botao>
      </div>
    )
  }

  // A value other than these two leaves `feita` undefined, and the question is asked. An answer
  // can still be changed: after "confirmado" only declining is offered, after "recusado" only
  // confirming.
  const feita = (['confirmado', 'recusado'] as const).find(r => r === situacao.confirmacao)
  return (
    <div className="flex flex-col gap-3">
      {feita ? (
        <Aviso gravidade={feita === 'confirmado' ? 'certo' : 'info'} papel="status">
          {texto(JA_RESPONDEU[feita])}
        </Aviso>
      ) : (
        <p className="font-medium text-slate-900">
          {pessoa.nome}, você foi escalado como {situacao.funcao}. Você vai?
        </p>
      )}
      {recusando && (
        <CampoForm label="Quer dizer o motivo?">
          <CampoTexto maxLength={300} value={motivo} aoMudar={setMotivo} />
        </CampoForm>
      )}
      <div className="flex flex-wrap gap-2">
        {feita !== 'confirmado' && !recusando && (
          <Botao className="min-h-12" disabled={enviando} onClick={() => void enviar({ resposta: 'confirmado' })}>
            Confirmo a minha presença
          </Botao>
        )}
        {feita !== 'recusado' && (
          <Botao
            variante="secundario"
            className="min-h-12"
            disabled={enviando}
            onClick={() => (recusando ? void enviar({ resposta: 'recusado', motivo }) : setRecusando(true))}
          >
            {recusando ? 'Enviar a recusa' : 'Não posso ir'}
          </Botao>
        )}
      </div>
    </div>
  )
}

interface PropsDeCompletar {
  pessoa: Pessoa
  pagina: Pagina
  respostas: RespostasDaPagina
  /**
   * Has the shape of a state setter, so the page passes `setRespostas` directly.
   */
  aoMudar: (mudar: (antes: RespostasDaPagina) => RespostasDaPagina) => void
  erro: string
  completar: () => Promise<void>
}

/** O que falta nunca impede a resposta. */
function CompletarCadastro({ pessoa, pagina, respostas, aoMudar, erro, completar }: PropsDeCompletar) {
  const [salvando, setSalvando] = useState(false)
  // The photo can't be typed, so it gets no input. With "foto" and "email" missing, one item is
  // left out of two, and that difference is what brings up the sentence about the selfie. With
  // only the photo missing, the whole section disappears.
  const itens: ItemQueFalta[] = pessoa.faltam.filter(({ id }) => id !== 'foto')
  if (!itens.length) return null
  const emFalta = new Set(itens.map(({ id }) => id))
  // First the extra questions that apply to the person's functions, then just those still
  // unanswered according to the server.
  const campos = camposExtrasPara({ camposCadastro: pagina.campos }, pessoa.funcoes).filter(({ id }) => emFalta.has(id))
  return (
    <section className="flex flex-col gap-3 border-t border-slate-200 pt-4">
      <h2 className="font-semibold text-slate-900">Complete aqui mesmo — leva 30 segundos</h2>
      {pessoa.faltam.length > itens.length && pessoa.cadastroCompleto && (
        <p className="text-sm text-slate-700">
          A <b>foto</b> não dá para digitar: toque em “
          <a href={pessoa.cadastroCompleto} className="font-medium text-marca-700 underline">
            abrir meu cadastro completo
          </a>
          ” e tire a selfie por lá quando puder.
        </p>
      )}
      <CamposQueFaltam itens={itens} campos={campos} respostas={respostas} aoMudar={aoMudar} />
      {erro && <Aviso gravidade="impede">{erro}</Aviso>}
      <Botao
        variante="secundario"
        disabled={salvando}
        onClick={() => {
          setSalvando(true)
          // The button is released after a failure too, and the message appears above it. What was
          // typed stays in the page state for another try.
          void completar().finally(() => setSalvando(false))
        }}
      >
        Guardar
      </Botao>
    </section>
  )
}
