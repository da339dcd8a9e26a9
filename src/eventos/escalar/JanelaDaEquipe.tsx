/*
 * Draws the window for one event's team: the open places, the queue of people who offered
 * themselves and the people already on the team. Both kinds of row get the same mudar callback,
 * which sends the change to the server through mudarEquipe inside gravar. The gravando flag from
 * that hook comes back down as ocupado, so one write in progress disables the change controls in
 * both lists. Nothing here edits evento locally: the lists are computed again from the props on
 * each render. E-mail invitations take their own server call, with a key kept in state between
 * attempts.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Copy, Mail } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { copiarTexto } from '@/data/aparelho/copiar'
import { agoraEmMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useLeitura } from '@/data/leituras/useLeitura'
import { primeiroNome } from '@/data/texto/basico'
import { MINIMO_DA_JUSTIFICATIVA } from '@/data/texto/justificativa'
import { linkDoWhatsApp } from '@/data/texto/linkDoWhatsApp'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import { avisoDoEnderecoLocal } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { nomeDoEvento } from '../agenda/alertas'
import type { PropsDoGesto } from '../agenda/gestos'
import { conviteAberto } from '../convite/respostaAoConvite'
import { momentoDaNoite } from '../lancar/foraDaHora'
import { formatarDinheiroDoEvento } from '../noite/contasDaNoite'
import { explicacaoDaEquipe, semRostoNaEquipe } from '../noite/equipe'
import { linkDoConvite, mensagemDeQuemFicouDeFora, textoDoConvite } from '../noite/mensagens'
import { useEventosConfig } from '../noite/useEventosConfig'
import type { ConfirmacaoDoEscalado, Disponivel, Escalado, Evento } from '../tipos'
import { cabeNaVaga } from './lugarNaEquipe'
import type { MudancaNaEquipe, RespostaRegistrada } from './mudancasNaEquipe'

/**
 * The typeof import is erased when compiled: it lends the argument and result types to the call
 * without pulling the server module into the client.
 */
const mudarEquipe = noServidor<typeof import('./servidor/mudarEquipe.funcao')>('mudarEquipe')
const historicoDosDisponiveis =
  noServidor<typeof import('./servidor/historicoDosDisponiveis.funcao')>('historicoDosDisponiveis')
/**
 * Waits up to 5 × 60,000 = 300,000 ms, five minutes, because one call covers the invitations of a
 * whole team.
 */
const enviarConvites = noServidor<typeof import('./servidor/enviarConvites.funcao')>('enviarConvites', {
  prazoMs: 5 * 60_000,
})

/**
 * Being a Record over the union, this stops compiling when a new confirmation state is added
 * without a tone.
 */
const TOM: Record<ConfirmacaoDoEscalado, Tom> = {
  confirmado: 'ok',
  recusado: 'grave',
  convidado: 'atencao',
  pendente: 'neutro',
}

/**
 * frase is what gravar receives once the server accepted the change; falha is the fallback text
 * for an error. Rows pass an empty frase where they have no success sentence of their own.
 */
type Mudar = (mudanca: MudancaNaEquipe, frase: string, falha: string) => Promise<boolean>

interface PropsDoMembro {
  escalado: Escalado
  evento: Evento
  /**
   * Undefined when the id has no match in the provider list; the row then simply leaves out the
   * phone.
   */
  pessoa: Prestador | undefined
  ocupado: boolean
  podeMudar: boolean
  /**
   * Hides the daily rate and also the function selector, since changing the function applies
   * another rate.
   */
  veValores: boolean
  mudar: Mudar
}

function Membro({ escalado, evento, pessoa, ocupado, podeMudar, veValores, mudar }: PropsDoMembro) {
  // A member saved without a confirmation counts as pendente, which the badge words as 'não
  // convidado'.
  const { prestadorId, nome, funcao, confirmacao = 'pendente', viaLink, motivoRecusa, substituidoPorNome } = escalado
  // The member's current function joins those of the places, so the selector still has an option
  // for its value when no place has that function any more. With places Copa, Bar, Copa and a
  // member in Caixa, the result is Bar, Caixa, Copa: the Set drops the repeat, filter drops empty
  // names.
  const funcoes = [...new Set([...evento.vagas.map(v => v.funcao), funcao])].filter(Boolean).sort()
  const responder = (resposta: RespostaRegistrada, motivo?: string) =>
    mudar({ acao: 'responder', prestadorId, resposta, motivo }, '', 'Erro ao registrar a resposta.')
  // Asks for the reason before anything is written, then goes through the same responder as the
  // confirmation button.
  async function recusou() {
    const motivo = await pedirTexto({
      titulo: `Marcar que ${primeiroNome(nome)} recusou`,
      tom: 'info',
      detalhes: [
        { rotulo: 'Prestador', valor: nome },
        { rotulo: 'Evento', valor: [evento.localNome, diaBr(evento.data)].filter(Boolean).join(' · ') },
      ],
      rotulo: 'Por que recusou? (opcional)',
      ajuda: 'Fica no histórico do evento. Pode deixar em branco.',
      placeholder: 'Ex.: tem outro trabalho na data',
      confirmar: 'Marcar como recusou',
    })
    // Null means the question was abandoned, so nothing is recorded. A blank answer is still a
    // refusal: '   ' trims to '' and is sent as undefined, that is, with no reason.
    if (motivo !== null) await responder('recusado', motivo.trim() || undefined)
  }
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2">
      <div className="min-w-0 flex-1 basis-52 text-sm">
        <p className="flex flex-wrap items-center gap-2 font-medium text-slate-900">
          {nome}
          <Selo tom={TOM[confirmacao]}>{confirmacao === 'pendente' ? 'não convidado' : confirmacao}</Selo>
          {substituidoPorNome && <Selo>trocado por {substituidoPorNome}</Selo>}
        </p>
        <p className="text-slate-600 tabular-nums">
          {[
            funcao,
            veValores && formatarDinheiroDoEvento(escalado.diariaCentavos),
            pessoa?.telefone,
            viaLink && `🔗 ${confirmacao === 'recusado' ? 'recusou' : 'confirmou'} pelo link`,
          ]
            .filter(Boolean)
            .join(' · ')}
        </p>
        {confirmacao === 'recusado' && motivoRecusa && <p className="text-slate-600">“{motivoRecusa}”</p>}
      </div>
      {podeMudar && (
        <div className="flex flex-wrap items-center gap-1.5">
          {veValores && funcoes.length > 1 && (
            <Selecao
              aria-label={`Função de ${nome}`}
              title="Trocar a função — respeita as vagas e aplica a diária da vaga nova"
              value={funcao}
              opcoes={funcoes}
              disabled={ocupado}
              aoEscolher={nova =>
                void mudar(
                  { acao: 'trocarFuncao', prestadorId, funcao: nova },
                  `${primeiroNome(nome)} agora é ${nova} — diária da vaga nova aplicada.`,
                  'Não consegui trocar a função.',
                )
              }
            />
          )}
          {confirmacao !== 'confirmado' && (
            <Botao
              variante="escritorio"
              disabled={ocupado}
              aria-label={`Confirmou: ${nome}`}
              onClick={() => void responder('confirmado')}
            >
              Confirmou
            </Botao>
          )}
          {confirmacao !== 'recusado' && (
            <Botao
              variante="escritorio"
              disabled={ocupado}
              aria-label={`Recusou: ${nome}`}
              onClick={() => void recusou()}
            >
              Recusou
            </Botao>
          )}
        </div>
      )}
    </li>
  )
}

interface PropsDoDisponivel {
  disponivel: Disponivel
  evento: Evento
  /**
   * Ready-made supporting line with history, phone and PIX warning, built by historicoDe in the
   * parent.
   */
  apoio: string
  /** A conversa em que se diz à pessoa que ela não foi escalada. */
  aviso: string | undefined
  ocupado: boolean
  podeMudar: boolean
  mudar: Mudar
}

function QuemSeOfereceu({ disponivel, evento, apoio, aviso, ocupado, podeMudar, mudar }: PropsDoDisponivel) {
  const { prestadorId, nome, funcao, descartado } = disponivel
  // Compares places with occupants for this function. With 2 places and 2 people counted in them,
  // pode is false, the button reads 'Lotado' and motivo, ending the count as '2 de 2', becomes its
  // tooltip.
  const cabe = cabeNaVaga(evento.vagas, evento.escalados, funcao)
  async function escalar() {
    // The clock is read on the click, not on render, because the window can stay open across the
    // moment the night begins. Any phase other than 'antes' demands a justification.
    const jaComecou = momentoDaNoite(evento, agoraEmMs()) !== 'antes'
    const motivo = jaComecou
      ? await pedirTexto({
          titulo: 'Incluir 1 pessoa fora da hora',
          tom: 'atencao',
          mensagem: 'A noite já começou: incluir alguém agora cria uma diária a pagar e um valor a cobrar da casa.',
          detalhes: [{ rotulo: 'Quem entra', valor: `${nome} — ${funcao}` }],
          rotulo: 'Por que está incluindo?',
          ajuda: 'Vai para o relatório da noite, com o seu nome e a hora.',
          minimo: MINIMO_DA_JUSTIFICATIVA,
          confirmar: 'Incluir',
        })
      : ''
    // Only null stops here. The empty string used before the night starts must pass, so a plain
    // falsy test would block ordinary additions.
    if (motivo === null) return
    // Without as const, acao would widen to string in this separate object and no longer fit the
    // MudancaNaEquipe union.
    const mudanca = { acao: 'aceitarDisponivel' as const, prestadorId, motivo }
    await mudar(mudanca, `${primeiroNome(nome)} escalado como ${funcao}.`, 'Erro ao escalar.')
  }
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2 text-sm">
      <div className="min-w-0 flex-1 basis-52">
        <p className="font-medium text-slate-900">
          {nome} <span className="font-normal text-slate-600">{funcao}</span> {descartado && <Selo>agora não</Selo>}
        </p>
        <p className="text-slate-600">{apoio}</p>
      </div>
      {podeMudar && (
        <div className="flex gap-1.5">
          <Botao
            variante="escritorio"
            disabled={ocupado || !cabe.pode}
            title={cabe.motivo || undefined}
            aria-label={`${cabe.pode ? 'Escalar' : 'Lotado'}: ${nome}`}
            onClick={() => void escalar()}
          >
            {cabe.pode ? 'Escalar' : 'Lotado'}
          </Botao>
          {!descartado && (
            <Botao
              variante="escritorio"
              disabled={ocupado}
              aria-label={`Agora não: ${nome}`}
              onClick={() => void mudar({ acao: 'descartarDisponivel', prestadorId }, '', 'Erro ao atualizar a fila.')}
            >
              Agora não
            </Botao>
          )}
          {aviso && (
            <BotaoDeLink variante="escritorio" href={aviso} aria-label={`Avisar que não foi escalado: ${nome}`}>
              Avisar
            </BotaoDeLink>
          )}
        </div>
      )}
    </li>
  )
}

/** A equipe de uma noite: quem se ofereceu, quem foi convidado e o que cada um respondeu. */
export function JanelaDaEquipe({ evento, dados, aoFechar }: PropsDoGesto) {
  const { ator } = useAuth()
  const { nomeExibicao } = useIdentidadeVisual()
  const notify = useToast()
  const veValores = usePodeVerValores()
  const { cfg } = useEventosConfig()
  // Chooses the text for a failed write: a 'failed-precondition' error speaks for itself through
  // mensagemDeErro, and so does any error when the caller gave no falha, as convidar does. Other
  // errors show the caller's own falha.
  const { gravar, gravando } = useGravacao({
    frase: (erro, falha) => (classeDoErro(erro) === 'failed-precondition' || !falha ? mensagemDeErro(erro) : falha),
  })
  // Identifies one round of invitations. The initializer function runs on mount alone, so
  // re-renders keep the same key.
  const [chave, setChave] = useState(() => crypto.randomUUID())
  const { prestadores, locais } = dados
  const pessoas = useMemo(() => mapaPorId(prestadores), [prestadores])
  // Also guarantees that ator exists wherever the change buttons are drawn; a cancelled event
  // leaves the window read-only.
  const podeMudar = !!ator && atorPode(ator, 'editar') && evento.status !== 'Cancelado'
  const soDaqui = avisoDoEnderecoLocal()
  // Looked up only while the invitation is open; otherwise it is false and the note is not drawn.
  const semRosto = conviteAberto(evento, agoraEmMs()) && semRostoNaEquipe(evento, pessoas)
  const { abertasPorFuncao } = explicacaoDaEquipe(evento)
  const naEquipe = new Set(evento.escalados.map(e => e.prestadorId))
  // Anyone already on the team leaves the queue, even if the offer is still stored in the event.
  // Those set aside stay, with a badge and without the 'Agora não' button, so they can still be
  // added.
  const fila = (evento.disponiveis ?? []).filter(d => !naEquipe.has(d.prestadorId))
  // Feeds the block title and the offers per function, which leave out those set aside. With 5 in
  // the queue and 2 set aside, the title shows 3 above 5 rows.
  const esperando = fila.filter(d => !d.descartado)
  const prestadorIds = fila.map(d => d.prestadorId)
  // The joined ids are the reading's key, so it changes when someone enters or leaves the queue
  // but not when someone is merely set aside. An empty queue joins to '' and gives null.
  const { atual: historicos } = useLeitura(prestadorIds.join() || null, () => historicoDosDisponiveis({ prestadorIds }))

  const mudar: Mudar = (mudanca, frase, falha) =>
    gravar(async () => {
      // Awaited before returning, so the success sentence exists only after the server accepted
      // the change; a rejection goes to gravar with falha.
      await mudarEquipe({ eventoId: evento.id, mudanca })
      return frase
    }, falha)

  // Builds the line in order of certainty: a history already read wins, then a reading error, then
  // the 'conferindo' text. A null taxa is tested first because Math.round(null) gives 0 and would
  // show a newcomer as 0% present. With taxa 87.5, 8 trabalhos and 1 falta it reads '88% presença
  // · 8 diária(s) · 1 falta(s)'.
  function historicoDe({ prestadorId }: Disponivel): string {
    const pessoa = pessoas.get(prestadorId)
    const dela = historicos?.valor?.[prestadorId]
    const historico = dela
      ? dela.taxa === null
        ? 'sem histórico ainda'
        : `${Math.round(dela.taxa)}% presença · ${dela.trabalhos} diária(s)${dela.faltas ? ` · ${dela.faltas} falta(s)` : ''}`
      : historicos?.erro
        ? 'não consegui ler o histórico'
        : 'conferindo histórico…'
    return [historico, pessoa?.telefone, !pessoa?.pixChave && '⚠ sem PIX'].filter(Boolean).join(' · ')
  }

  // Only prepares a link; the message waits for a click. Undefined, which hides the button, comes
  // back unless the setting is exactly true and the person has a phone.
  function avisoDe({ prestadorId, nome }: Disponivel): string | undefined {
    const telefone = pessoas.get(prestadorId)?.telefone
    if (cfg.avisarQuemSeOfereceu !== true || !telefone) return undefined
    const { localNome, nome: nomeEvento, data } = evento
    return linkDoWhatsApp(
      mensagemDeQuemFicouDeFora({ empresa: nomeExibicao, nome, localNome, nomeEvento, data }),
      telefone,
    )
  }

  // Relies on podeMudar: its button is drawn only when ator exists, which is what makes ator!
  // valid here. Calling it from elsewhere needs its own check.
  async function copiarConvite() {
    const { localNome, nome, descricaoConvite, data, horaInicio, horaFim, horaChegada, conviteToken } = evento
    // The address comes from the registered venue through localId, and is undefined when no venue
    // matches. Any modoConvite other than 'disponibilidade' is worded as a confirmation.
    const texto = textoDoConvite({
      empresa: nomeExibicao,
      localNome,
      nomeEvento: nome,
      descricao: descricaoConvite,
      data,
      horaInicio,
      horaFim,
      horaChegada,
      endereco: locais.find(l => l.id === evento.localId)?.endereco,
      url: conviteToken ? linkDoConvite(ator!.orgId, evento.id, conviteToken) : '',
      modo: evento.modoConvite === 'disponibilidade' ? 'disponibilidade' : 'confirmacao',
    })
    if (await copiarTexto(texto)) notify('Convite copiado com o link — cole no grupo do WhatsApp.')
    else notify('Não consegui copiar o convite.', 'error')
  }

  // Passes no falha, so a thrown error is shown through mensagemDeErro.
  const convidar = () =>
    gravar(async () => {
      // People who could not be reached come back as data in falhas, not as an exception, so part
      // of the team may have been invited even when the list is not empty.
      const { enviados, semEmail, falhas } = await enviarConvites({ eventoId: evento.id, chave })
      // Renewed only after the server answered, partial failures included. If the call throws,
      // this line is skipped and the next click repeats the same key, tying both attempts to one
      // round.
      setChave(crypto.randomUUID())
      const nota = semEmail ? ` ${semEmail} sem e-mail no cadastro — esses continuam pelo WhatsApp.` : ''
      if (!falhas.length) return `${enviados} convite(s) enviados por e-mail.${nota}`
      // Partial success needs the error tone, which a returned sentence cannot carry, so it is
      // announced here and the returned sentence is left empty.
      notify(`${enviados} convite(s) por e-mail.${nota} Falharam: ${falhas.join('; ')}`, 'error')
      return ''
    })

  return (
    <Janela
      open
      size="lg"
      title={`Equipe — ${nomeDoEvento(evento)}`}
      subtitulo={diaBr(evento.data)}
      salvando={gravando}
      aoFechar={aoFechar}
    >
      <div className="flex flex-col gap-5">
        {podeMudar && (
          <div className="flex flex-wrap gap-2">
            <Botao variante="secundario" icone={<Copy aria-hidden size={16} />} onClick={() => void copiarConvite()}>
              Copiar o convite
            </Botao>
            <Botao
              variante="secundario"
              icone={<Mail aria-hidden size={16} />}
              disabled={gravando || !evento.escalados.length}
              onClick={() => void convidar()}
            >
              Convidar por e-mail
            </Botao>
            <Botao
              variante="secundario"
              disabled={gravando || !evento.escalados.length}
              onClick={() =>
                void mudar(
                  { acao: 'marcarConvidados' },
                  'Todos marcados como convidados — agora registre quem responder.',
                  'Erro ao marcar convites.',
                )
              }
            >
              Marcar todos como convidados
            </Botao>
            {semRosto && <NotaDoFormulario className="w-full">{semRosto}</NotaDoFormulario>}
            {soDaqui && <AvisoEmLinha>{soDaqui}</AvisoEmLinha>}
          </div>
        )}
        {abertasPorFuncao.length > 0 && (
          <BlocoDaJanela titulo="Vagas abertas">
            <ul className="flex flex-col gap-1 text-sm">
              {abertasPorFuncao.map(({ funcao, abertas }) => {
                // Matches the function name exactly, so someone waiting for Bar does not count
                // towards an open place in Copa.
                const ofertas = esperando.filter(d => d.funcao === funcao).length
                return (
                  <li key={funcao}>
                    <strong>{funcao}</strong>: {abertas} vaga(s) sem ninguém —{' '}
                    {ofertas
                      ? `${ofertas} se ofereceu(ram) e ainda não foi(ram) escalado(s)`
                      : 'ninguém se ofereceu para esta função'}
                  </li>
                )
              })}
            </ul>
          </BlocoDaJanela>
        )}
        {fila.length > 0 && (
          <BlocoDaJanela titulo={`Quem se ofereceu (${esperando.length})`}>
            <ul className="divide-y divide-slate-100">
              {fila.map(disponivel => (
                <QuemSeOfereceu
                  key={disponivel.prestadorId}
                  disponivel={disponivel}
                  evento={evento}
                  apoio={historicoDe(disponivel)}
                  aviso={avisoDe(disponivel)}
                  ocupado={gravando}
                  podeMudar={podeMudar}
                  mudar={mudar}
                />
              ))}
            </ul>
          </BlocoDaJanela>
        )}
        <BlocoDaJanela titulo={`Na equipe (${evento.escalados.length})`}>
          {!evento.escalados.length && (
            <NotaDoFormulario>
              Ninguém ainda. Edite o evento para escalar, ou mande o convite no grupo.
            </NotaDoFormulario>
          )}
          <ul className="divide-y divide-slate-100">
            {evento.escalados.map(escalado => (
              <Membro
                key={escalado.prestadorId}
                escalado={escalado}
                evento={evento}
                pessoa={pessoas.get(escalado.prestadorId)}
                ocupado={gravando}
                podeMudar={podeMudar}
                veValores={veValores}
                mudar={mudar}
              />
            ))}
          </ul>
        </BlocoDaJanela>
      </div>
    </Janela>
  )
}
