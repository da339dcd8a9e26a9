/*
 * Keeps the answers of an open questionnaire, sends changes through `pedir` and stores unsent ones
 * with `porMandar`. The screen reads the immutable `#estado` through `ler` and `ouvir`; the
 * mutable `#emCurso` tracks the sending of each question. Typing enters by `escrever`, waits for a
 * pause, is validated in `salvarResposta` and leaves in `#mandar`, whose outcome goes to
 * `#aceitar`, `#perder`, `#recusar` or `#falhar`. A non-empty `envio` marks a change still to be
 * saved, and reloading, resending and closing an area depend on it. A question has at most one
 * request in flight.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { agoraEmISO, horaDoInstante } from '@/data/calendario/fuso'
import { classeDoErro } from '@/sessao/erros/classes'
import type { EmpresaDoGrupo } from '../empresasDoGrupo'
import { areaProtegida, perguntaPorId, perguntasDaArea } from '../questionario'
import {
  ajustarRespostaAForma,
  type ErroDaResposta,
  itensParaEscolher,
  respostaVazia,
  validarResposta,
} from '../respostas'
import type { AreaDaImplantacao, PerguntaDaImplantacao, RascunhoDaResposta } from '../tipos'
import type {
  AreaNaPagina,
  DadosDaPagina,
  ListasParaEscolher,
  PedirPeloLink,
  Respondente,
  RespostaAoResponder,
  RespostaNaPagina,
} from './contrato'
import type { PorMandar } from './guardadosNoAparelho'
import { juntarRespostas, type OQueSeEscreve } from './juntarRespostas'

export type EstadoDaPergunta =
  /** "digitando": o rascunho ainda não serve, e não se diz por quê. */
  | { tipo: 'digitando' | 'invalido' | 'salvando' }
  | { tipo: 'salvo'; em?: string; por?: string }
  /** "pendente" vai sozinha; "erro" espera a pessoa. */
  | { tipo: 'pendente' | 'erro'; mensagem: string }

/**
 * The inherited fields are what the person sees now, while `guardada` is the saved answer they
 * started from. `#perder` compares both with the server's current answer to tell who changed what.
 */
export interface PerguntaEmEdicao extends OQueSeEscreve {
  /** A última que se sabe guardada; 0 é nenhuma. */
  versao: number
  /** O que ela diz: é sobre ela que a pessoa escreve. */
  guardada: OQueSeEscreve
  estado: EstadoDaPergunta | null
  erros: readonly ErroDaResposta[]
  /**
   * While false, a draft that fails validation stays "digitando" and its errors are not recorded.
   * `sairDoCampo` and `concluirArea` turn it on; an accepted answer turns it off.
   */
  mostrarErro: boolean
  /** Outra pessoa respondeu antes; `meu` é o que ficou de fora, e `salva`, a versão que está no lugar dele. */
  conflito: { texto: string; meu: OQueSeEscreve; salva: OQueSeEscreve } | null
}

export interface EstadoDoFormulario {
  setores: readonly AreaNaPagina[]
  empresas: readonly EmpresaDoGrupo[]
  listas: ListasParaEscolher
  perguntas: Readonly<Record<string, PerguntaEmEdicao>>
  /** O link deixou de valer com a página aberta. */
  erro: string
}

/** O que se faz de uma pergunta enquanto a página está aberta. */
interface EmCurso {
  /** Há uma mudança por guardar; é o mesmo em todas as tentativas dela. */
  envio: string
  /** Uma tentativa saiu e a resposta não voltou. */
  saiu: boolean
  /**
   * Whether the last write to the device worked. With a pending `envio` and false here, closing
   * the page loses the change.
   */
  noAparelho: boolean
  tentativas: number
  emVoo: Promise<void> | null
  /**
   * Something changed during the flight, so another send is due when it ends.
   */
  sujo: boolean
  /**
   * One timer serves both the typing pause and the retries, so scheduling one replaces the other.
   */
  relogio?: ReturnType<typeof setTimeout>
}

const PAUSA_MS = 1_000
const DEPOIS_DO_VOO_MS = 50
const ESPERA_DE_QUEM_PEDIU_DEMAIS_MS = 60_000
const MAIOR_ESPERA_MS = 30_000

const FALTA_O_CODIGO = 'Confirme o seu e-mail para continuar.'
const JA_CONFERIDO = 'Este setor já foi conferido.'
const GUARDADA_NO_APARELHO = 'Sem conexão. A resposta está guardada neste aparelho e vai sozinha.'
const SO_NA_PAGINA = 'Sem conexão. Deixe esta página aberta: a resposta vai sozinha.'

/**
 * The count is raised before this is called, so the first failure waits 2000 × 2 = 4 s, then 8 s
 * and 16 s; from the fourth on, 32 s is cut to 30 s.
 */
const esperaDaTentativa = (tentativas: number): number =>
  Math.min(MAIOR_ESPERA_MS, 2_000 * 2 ** Math.min(tentativas, 4))

const fraseDe = (erro: unknown): string => (erro instanceof Error ? erro.message : '')

/**
 * Picks the three written fields alone, so that version, state and errors do not slip into
 * `guardada`, a conflict or the device copy.
 */
const oQueSeEscreveu = ({ rascunho, naoSei, nota }: OQueSeEscreve): OQueSeEscreve => ({ rascunho, naoSei, nota })

/**
 * Draft and base start out equal. A null answer gives an empty draft, version 0 and no state,
 * which is also what `#perder` starts from when the answer was deleted.
 */
function doServidor(pergunta: PerguntaDaImplantacao, resposta: RespostaNaPagina | null | undefined): PerguntaEmEdicao {
  const guardada: OQueSeEscreve = {
    rascunho: ajustarRespostaAForma(pergunta, resposta?.valor),
    naoSei: resposta?.naoSei ?? false,
    nota: resposta?.nota ?? '',
  }
  return {
    ...guardada,
    guardada,
    versao: resposta?.versao ?? 0,
    estado: resposta ? { tipo: 'salvo', em: resposta.em, por: resposta.porNome } : null,
    erros: [],
    mostrarErro: false,
    conflito: null,
  }
}

/** O formulário enquanto está aberto: cada resposta vai ao servidor assim que serve, e a que não chega tenta de novo. */
export class FormularioAberto {
  #estado: EstadoDoFormulario = { setores: [], empresas: [], listas: {}, perguntas: {}, erro: '' }
  #quem: Respondente | null
  readonly #emCurso = new Map<string, EmCurso>()
  readonly #ouvintes = new Set<() => void>()

  constructor(
    private readonly pedir: PedirPeloLink,
    private readonly porMandar: PorMandar,
    dados: DadosDaPagina,
    quem: Respondente | null,
  ) {
    this.#quem = quem
    this.carregar(dados)
  }

  ler = (): EstadoDoFormulario => this.#estado

  ouvir = (ouvinte: () => void) => {
    this.#ouvintes.add(ouvinte)
    return () => void this.#ouvintes.delete(ouvinte)
  }

  /** O que o servidor tem agora; o que ainda não lhe chegou continua como a pessoa o deixou. */
  carregar({ setores, empresas, listas }: DadosDaPagina): void {
    const perguntas = setores.flatMap(({ id, respostas }) =>
      perguntasDaArea(id).map(
        pergunta => [pergunta.id, this.#perguntaAoCarregar(pergunta, respostas[pergunta.id])] as const,
      ),
    )
    this.#mudar({ setores, empresas, listas, perguntas: Object.fromEntries(perguntas) })
  }

  #perguntaAoCarregar(pergunta: PerguntaDaImplantacao, resposta: RespostaNaPagina | undefined): PerguntaEmEdicao {
    const daqui = this.#estado.perguntas[pergunta.id]
    const emCurso = this.#cursoDe(pergunta.id)
    // A pending change or a version at least as new wins over what was loaded. If version 4 was
    // accepted here while a slower load still brings 3, the 4 stays.
    if (daqui && (emCurso.envio || daqui.versao >= (resposta?.versao ?? 0))) return daqui
    const guardada = this.porMandar.ler(pergunta.id)
    if (!guardada) return doServidor(pergunta, resposta)
    const { envio, saiu, versao, naoSei, nota, sobre } = guardada
    // Restoring `envio` makes the change pending again, and `saiu` remembers that an earlier
    // attempt may have reached the server.
    Object.assign(emCurso, { envio, saiu, noAparelho: true })
    const rascunho = ajustarRespostaAForma(pergunta, guardada.rascunho)
    // The server's answer is set aside here. The draft keeps the version and base it was written
    // on, so that if sending it meets a conflict, `#perder` still compares against the right base.
    const emBranco = doServidor(pergunta, null)
    // Quem fechou a página já saiu do campo: o que ficou pela metade não vai, e tem de se ver por quê.
    return { ...emBranco, rascunho, naoSei, nota, versao, guardada: sobre ?? emBranco.guardada, mostrarErro: true }
  }

  /** O que ficou de outra visita, ou esperava o sinal ou o código. */
  mandarPendentes = (): void => {
    for (const [perguntaId, { envio }] of this.#emCurso) if (envio) void this.salvarResposta(perguntaId)
  }

  parar = (): void => {
    // Stops the timers but keeps `envio` and the device copy, so `mandarPendentes` can resume the
    // work.
    for (const { relogio } of this.#emCurso.values()) clearTimeout(relogio)
  }

  identificar(quem: Respondente | null): void {
    // O que se acabou de escrever vai em nome de quem o escreveu.
    this.mandarPendentes()
    // The call above has already handed the old `quem` to its requests, since `salvarResposta`
    // reaches `pedir` without awaiting. The call below picks up what was waiting for someone to be
    // identified.
    this.#quem = quem
    this.mandarPendentes()
    // Sem sinal, o servidor não chega a fechar o que o código de quem saiu abriu.
    if (!quem)
      for (const { id } of this.#estado.setores) if (areaProtegida(id)) this.#mudarArea(id, { precisaCodigo: true })
  }

  /** Há o que se perderia fechando a página. */
  temSoNaPagina = (): boolean => [...this.#emCurso.values()].some(({ envio, noAparelho }) => envio && !noAparelho)

  /**
   * Shows the change and stores it on the device at once, then restarts the one-second pause, so a
   * burst of typing becomes one request.
   */
  escrever(perguntaId: string, mudanca: Partial<OQueSeEscreve>): void {
    const emCurso = this.#cursoDe(perguntaId)
    emCurso.envio ||= novoId()
    this.#trocar(perguntaId, { ...mudanca, estado: { tipo: 'digitando' } })
    this.#guardarNoAparelho(perguntaId)
    // No timer during a flight: `salvarResposta` would just return the current promise. The
    // `finally` of `#mandar` schedules the follow-up.
    if (emCurso.emVoo) emCurso.sujo = true
    else this.#agendar(perguntaId, PAUSA_MS)
  }

  /** A pessoa saiu de um campo: o que estiver errado já se diz. */
  sairDoCampo(perguntaId: string): void {
    // Passing through an untouched field must not show errors or send anything.
    if (!this.#cursoDe(perguntaId).envio) return
    this.#trocar(perguntaId, { mostrarErro: true })
    void this.salvarResposta(perguntaId)
  }

  /**
   * Reapplies the text a conflict set aside. The merge takes `conflito.salva` as its base, so
   * edits made since the conflict count as the other side. `sairDoCampo` then sends the result
   * without the typing pause.
   */
  trazerDeVolta(perguntaId: string): void {
    const pergunta = perguntaPorId(perguntaId)
    const daqui = this.#pergunta(perguntaId)
    const { conflito } = daqui
    if (!pergunta || !conflito) return
    this.esquecerConflito(perguntaId)
    const junta = juntarRespostas(pergunta, conflito.salva, conflito.meu, daqui)
    this.escrever(perguntaId, oQueSeEscreveu(junta))
    this.sairDoCampo(perguntaId)
  }

  esquecerConflito = (perguntaId: string): void => this.#trocar(perguntaId, { conflito: null })

  /**
   * Sends the question if it can go now. With nobody identified, an area that is unknown or awaits
   * its code, or an invalid draft, it returns without error and a pending change stays pending.
   */
  async salvarResposta(perguntaId: string): Promise<void> {
    const pergunta = perguntaPorId(perguntaId)
    const quem = this.#quem
    if (!pergunta || !quem || this.#area(pergunta.setor)?.precisaCodigo !== false) return
    const emCurso = this.#cursoDe(perguntaId)
    clearTimeout(emCurso.relogio)
    // This promise covers the version already sent, not text typed since. A caller that needs both
    // must wait and call again, as `concluirArea` does.
    if (emCurso.emVoo) return emCurso.emVoo
    const enviada = this.#pergunta(perguntaId)
    const { rascunho, naoSei, versao, mostrarErro } = enviada
    const vazia = respostaVazia(rascunho)
    // An empty draft with version 0 that was never sent has nothing to erase on the server, so it
    // is dropped here. If `saiu` is true the server may hold an earlier text, and the null has to
    // be sent.
    if (vazia && !naoSei && !versao && !emCurso.saiu) {
      this.#guardada(perguntaId)
      this.#trocar(perguntaId, { erros: [], estado: { tipo: 'salvo' } })
      return
    }
    const validada = vazia ? null : validarResposta(pergunta, rascunho)
    if (validada?.ok === false) {
      const { erros } = validada
      this.#trocar(
        perguntaId,
        mostrarErro ? { erros, estado: { tipo: 'invalido' } } : { estado: { tipo: 'digitando' } },
      )
      return
    }
    emCurso.envio ||= novoId()
    // Set before the device copy is written. After a reload, an answer the person then empties is
    // still sent as null instead of being dropped as never sent.
    emCurso.saiu = true
    this.#trocar(perguntaId, { erros: [], estado: { tipo: 'salvando' } })
    this.#guardarNoAparelho(perguntaId)
    // `enviada` is the snapshot taken before the state became "salvando". `#aceitar` records that
    // snapshot as saved, not what is on screen by then.
    emCurso.emVoo = this.#mandar(pergunta, enviada, vazia ? null : rascunho, quem)
    return emCurso.emVoo
  }

  async #mandar(
    pergunta: PerguntaDaImplantacao,
    enviada: PerguntaEmEdicao,
    valor: RascunhoDaResposta | null,
    quem: Respondente,
  ): Promise<void> {
    const { id: perguntaId, setor } = pergunta
    const emCurso = this.#cursoDe(perguntaId)
    const { naoSei, versao } = enviada
    try {
      const resposta = await this.pedir({
        acao: 'responder',
        setor,
        perguntaId,
        valor,
        naoSei,
        nota: naoSei ? enviada.nota : '',
        versao,
        envio: emCurso.envio,
        quem,
      })
      emCurso.tentativas = 0
      if (resposta.ok) this.#aceitar(pergunta, enviada, resposta, quem)
      else if (resposta.motivo === 'conflito') this.#perder(pergunta, resposta.atual)
      else this.#recusar(pergunta, resposta)
    } catch (erro) {
      this.#falhar(perguntaId, erro)
    } finally {
      // Cleared before the timer can fire; otherwise `salvarResposta` would hand back this
      // finished promise and send nothing.
      emCurso.emVoo = null
      if (emCurso.sujo) this.#agendar(perguntaId, DEPOIS_DO_VOO_MS)
      emCurso.sujo = false
    }
  }

  /** Recusada, mas não por outra pessoa: a área pede o código, já foi conferida, ou a resposta não serve. */
  #recusar(
    { id: perguntaId, setor }: PerguntaDaImplantacao,
    resposta: Exclude<RespostaAoResponder, { ok: true } | { motivo: 'conflito' }>,
  ): void {
    const { motivo } = resposta
    const progresso = this.#area(setor)?.progresso
    // A missing code is temporary, so the change stays pending for `mandarPendentes`. For the
    // other refusals the pending mark and device copy go, while the draft remains on screen.
    if (motivo !== 'codigo') this.#guardada(perguntaId)
    if (!motivo) this.#trocar(perguntaId, { erros: resposta.erros, mostrarErro: true, estado: { tipo: 'invalido' } })
    else {
      const mensagem = resposta.mensagem ?? (motivo === 'codigo' ? FALTA_O_CODIGO : JA_CONFERIDO)
      this.#trocar(perguntaId, { estado: { tipo: 'erro', mensagem } })
      if (motivo === 'codigo') this.#mudarArea(setor, { precisaCodigo: true })
      else if (progresso) this.#mudarArea(setor, { progresso: { ...progresso, estado: 'azul' } })
    }
  }

  #aceitar(
    pergunta: PerguntaDaImplantacao,
    enviada: PerguntaEmEdicao,
    { versao, progresso, reabriu, empresas }: RespostaAoResponder & { ok: true },
    quem: Respondente,
  ): void {
    const { id: perguntaId, setor } = pergunta
    const emCurso = this.#cursoDe(perguntaId)
    // The base becomes what was sent, since the draft on screen may already be ahead of it.
    this.#trocar(perguntaId, {
      versao: Number.isFinite(versao) ? versao : 0,
      guardada: oQueSeEscreveu(enviada),
      mostrarErro: false,
      estado: emCurso.sujo ? { tipo: 'digitando' } : { tipo: 'salvo', em: agoraEmISO(), por: quem.nome },
    })
    // Clears the change just accepted. Newer text is a change of its own, with a new `envio` and a
    // fresh device copy, written after `#trocar` so that it carries the new version and base.
    this.#guardada(perguntaId)
    if (emCurso.sujo) {
      emCurso.envio = novoId()
      this.#guardarNoAparelho(perguntaId)
    }
    this.#mudarArea(setor, { progresso, ...(reabriu && { concluidoEm: null }) })
    if (pergunta.forma === 'lista') {
      const itens = itensParaEscolher(pergunta, enviada.rascunho)
      this.#mudar({ listas: { ...this.#estado.listas, [perguntaId]: itens } })
    }
    if (!empresas) return
    this.#mudar({ empresas })
    // Uma empresa a mais muda o que falta nas outras áreas.
    if (this.#estado.setores.length > 1) void this.recarregar().catch(() => {})
  }

  /**
   * Merges three texts: the base, the draft here and the server's answer. If we wrote on version 3
   * and the server holds 4 with no dispute, the merged text is resent on top of 4. If the two
   * sides dispute, or the answer was deleted, the server's side takes the screen and the person's
   * text goes to `conflito`, where `trazerDeVolta` finds it.
   */
  #perder(pergunta: PerguntaDaImplantacao, atual: RespostaNaPagina | null): void {
    const { id: perguntaId } = pergunta
    const emCurso = this.#cursoDe(perguntaId)
    const daqui = this.#pergunta(perguntaId)
    const salva = doServidor(pergunta, atual)
    const { guardada, conflito } = daqui
    const junta = juntarRespostas(pergunta, guardada, daqui, salva.guardada)
    if (atual && !junta.disputada) {
      // `sujo` makes the `finally` of `#mandar` resend after 50 ms. The new `envio` marks the
      // merged text as a change not yet tried.
      Object.assign(emCurso, { envio: novoId(), saiu: false, sujo: true })
      const { mostrarErro } = daqui
      this.#trocar(perguntaId, {
        ...salva,
        ...oQueSeEscreveu(junta),
        estado: { tipo: 'digitando' },
        mostrarErro,
        conflito,
      })
      this.#guardarNoAparelho(perguntaId)
      return
    }
    const texto = atual
      ? `${atual.porNome || 'Outra pessoa'} mudou esta resposta às ${horaDoInstante(atual.em)}. Esta é a versão salva.`
      : 'Outra pessoa apagou esta resposta agora há pouco.'
    // O que já ficara de fora antes, e a pessoa ainda não largou, continua a poder voltar.
    const escrito = conflito ? juntarRespostas(pergunta, conflito.salva, daqui, conflito.meu) : daqui
    const meu = atual ? juntarRespostas(pergunta, guardada, escrito, salva.guardada) : escrito
    this.#guardada(perguntaId)
    // Nothing is left to send: the screen takes the server's version, and text typed during the
    // flight is already in `meu`.
    emCurso.sujo = false
    this.#trocar(perguntaId, {
      ...salva,
      estado: { tipo: 'salvo', em: atual?.em, por: atual?.porNome },
      conflito: { texto, meu: oQueSeEscreveu(meu), salva: salva.guardada },
    })
  }

  /**
   * Sorts failures by whether trying again can help. A dead link sets the page-wide `erro` and
   * leaves changes pending, an invalid argument drops the change, and the rest are scheduled for
   * another attempt.
   */
  #falhar(perguntaId: string, erro: unknown): void {
    const classe = classeDoErro(erro)
    const linkMorto = classe === 'permission-denied' || classe === 'not-found'
    if (linkMorto || classe === 'invalid-argument') {
      if (linkMorto) this.#mudar({ erro: fraseDe(erro) })
      else this.#guardada(perguntaId)
      this.#trocar(perguntaId, { estado: { tipo: 'erro', mensagem: fraseDe(erro) } })
      return
    }
    const emCurso = this.#cursoDe(perguntaId)
    emCurso.tentativas++
    const pediuDemais = classe === 'resource-exhausted'
    const semConexao = emCurso.noAparelho ? GUARDADA_NO_APARELHO : SO_NA_PAGINA
    this.#trocar(perguntaId, { estado: { tipo: 'pendente', mensagem: pediuDemais ? fraseDe(erro) : semConexao } })
    this.#agendar(perguntaId, pediuDemais ? ESPERA_DE_QUEM_PEDIU_DEMAIS_MS : esperaDaTentativa(emCurso.tentativas))
  }

  async recarregar(): Promise<void> {
    this.carregar(await this.pedir({ acao: 'abrir' }))
  }

  /** Dá a área por terminada, depois de guardar o que ainda se escrevia nela. */
  async concluirArea(setor: AreaDaImplantacao): Promise<{ faltam?: readonly string[]; mensagem?: string }> {
    const quem = this.#quem
    if (!quem) return {}
    // A function rather than a list, because saving clears `envio` and typing sets it between one
    // round and the next.
    const porSalvar = () => perguntasDaArea(setor).filter(({ id }) => this.#cursoDe(id).envio)
    for (const { id } of porSalvar()) this.#trocar(id, { mostrarErro: true })
    // A failed request does not reject here, since `#mandar` turns it into a question state. One
    // that will be retried shows up below as an `envio` that remains.
    const salvar = () => Promise.all(porSalvar().map(({ id }) => this.salvarResposta(id)))
    await salvar()
    // O que se escreveu enquanto outra versão ia a caminho.
    await salvar()
    // Invalid drafts and answers awaiting a retry block the closing. An answer that lost a
    // conflict has no `envio` and does not.
    const ficaram = porSalvar().map(({ id }) => id)
    if (ficaram.length)
      return { faltam: ficaram, mensagem: 'Há respostas que ainda não foram salvas. Confira-as e tente de novo.' }

    const resposta = await this.pedir({ acao: 'concluir', setor, quem })
    if (resposta.ok) {
      const progresso = this.#area(setor)?.progresso
      this.#mudarArea(setor, {
        concluidoEm: agoraEmISO(),
        ...(progresso && { progresso: { ...progresso, estado: 'verde' } }),
      })
      return {}
    }
    if (resposta.motivo !== 'codigo') return { faltam: resposta.faltam ?? [] }
    this.#mudarArea(setor, { precisaCodigo: true })
    return { mensagem: resposta.mensagem ?? FALTA_O_CODIGO }
  }

  #cursoDe(perguntaId: string): EmCurso {
    const emCurso = this.#emCurso.get(perguntaId)
    if (emCurso) return emCurso
    const novo: EmCurso = { envio: '', saiu: false, noAparelho: false, tentativas: 0, emVoo: null, sujo: false }
    this.#emCurso.set(perguntaId, novo)
    return novo
  }

  #agendar(perguntaId: string, ms: number): void {
    const emCurso = this.#cursoDe(perguntaId)
    clearTimeout(emCurso.relogio)
    emCurso.relogio = setTimeout(() => void this.salvarResposta(perguntaId), ms)
  }

  #guardarNoAparelho(perguntaId: string): void {
    const emCurso = this.#cursoDe(perguntaId)
    // Version and base go along with the text, so a later visit can still merge against them.
    const { versao, guardada: sobre, ...escrita } = this.#pergunta(perguntaId)
    const { envio, saiu } = emCurso
    emCurso.noAparelho = this.porMandar.guardar(perguntaId, { ...oQueSeEscreveu(escrita), versao, sobre, envio, saiu })
  }

  /** Nada mais por mandar: o aparelho a esquece. */
  #guardada(perguntaId: string): void {
    // `sujo` is left alone because `#aceitar` still reads it after calling this.
    const emCurso = this.#cursoDe(perguntaId)
    clearTimeout(emCurso.relogio)
    Object.assign(emCurso, { envio: '', saiu: false, noAparelho: false })
    this.porMandar.apagar(perguntaId)
  }

  #pergunta(perguntaId: string): PerguntaEmEdicao {
    const pergunta = this.#estado.perguntas[perguntaId]
    // `#trocar` passes through here too, so an id outside the loaded areas throws instead of
    // creating a partial question.
    if (!pergunta) throw new Error(`A pergunta "${perguntaId}" não está nesta página.`)
    return pergunta
  }

  #area = (setor: AreaDaImplantacao) => this.#estado.setores.find(({ id }) => id === setor)

  #trocar(perguntaId: string, mudanca: Partial<PerguntaEmEdicao>): void {
    const { perguntas } = this.#estado
    this.#mudar({ perguntas: { ...perguntas, [perguntaId]: { ...this.#pergunta(perguntaId), ...mudanca } } })
  }

  #mudarArea(setor: AreaDaImplantacao, mudanca: Partial<AreaNaPagina> = {}): void {
    this.#mudar({ setores: this.#estado.setores.map(area => (area.id === setor ? { ...area, ...mudanca } : area)) })
  }

  #mudar(mudanca: Partial<EstadoDoFormulario>): void {
    // The new object is in place before the listeners run, as they may read it back through `ler`
    // at once.
    this.#estado = { ...this.#estado, ...mudanca }
    for (const ouvinte of this.#ouvintes) ouvinte()
  }
}
