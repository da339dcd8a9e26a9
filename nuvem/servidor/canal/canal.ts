/*
 * Keeps the live connections of the pages, answers their messages and carries each commit to the
 * queries it touches. A message enters through `receber`, which picks a handler from
 * `atendimento`; an error thrown there becomes a reply with the request's number. Each open query
 * is held in its connection, in the shared index and in the person's memory quota, and `tirar`
 * releases all three together. A commit first updates the permission mirrors, then the index
 * narrows down the queries, and each touched connection is flushed once at the end. Queries must
 * be removed before the person is released, since the quota is returned under that person's uid.
 */
import { ocultosDoDocumento } from '../../comum/acesso'
import { caminhoDaColecao } from '../../comum/caminhos'
import { type ConsultaCrua, conferirConsulta, passaNosFiltros, pertence } from '../../comum/consulta'
import { ErroDaNuvem } from '../../comum/erros'
import { conferirGravacao, dadosDemais } from '../../comum/escrita'
import { lerJsonDeFora } from '../../comum/json'
import type { DoCliente } from '../../comum/protocolo'
import { type DadosCrus, ehMapa } from '../../comum/valores'
import { type Acesso, marcaDaLeitura, semOcultos } from '../acesso'
import type { Armazem, Commit, Mudanca, ResultadoDaGravacao } from '../armazem/porta'
import type { ContaDeUso } from '../contaDeUso'
import { type Contas, SESSAO_ENCERRADA, SESSOES } from '../contas/contas'
import type { Espelhos } from '../espelhos'
import { Partilha } from '../partilha'
import type { Pessoa, Pessoas } from '../pessoas'
import { Conexao, Escuta, type Fio, textoDoDocumento } from './conexao'
import { IndiceDeEscutas } from './indice'
import { Recusas } from './recusas'

/** O que cada escuta ocupa na memória além do texto da consulta; e muitas atrasam o que os outros gravam. */
const PESO_DA_ESCUTA = 4_096
/** Cada valor tem um lugar no índice, por mais curto que seja. */
const PESO_DO_VALOR = 256
/** A página mais cheia acompanha algumas centenas; uma pessoa tem várias abertas, e as que acabou de perder. */
const ESCUTAS_POR_PESSOA = 6_000
/** Os primeiros de uma consulta ficam todos na memória para se ordenar; quem quer mais pede sem limite. */
const MAIOR_LIMITE = 50_000

/**
 * An `in` filter counts each item of its list, any other single value counts as one. A query with
 * one `==` and an `in` of three values weighs 4,096 plus its JSON length plus 4 × 256 = 1,024.
 */
const pesoDe = (consulta: ConsultaCrua): number =>
  PESO_DA_ESCUTA +
  JSON.stringify(consulta).length +
  PESO_DO_VALOR * consulta.filtros.flatMap(([, , valor]) => valor).length

function consultaDaPagina(recebida: unknown): ConsultaCrua {
  const consulta = conferirConsulta(recebida)
  // A missing limit counts as 0 and passes. 50,000 is still accepted, 50,001 is refused.
  if ((consulta.limite ?? 0) <= MAIOR_LIMITE) return consulta
  throw new ErroDaNuvem('invalid-argument', `Consulta inválida: o limite passa de ${MAIOR_LIMITE}.`)
}

/** Uma gravação que não se abre tem na mesma de ter resposta, ou a fila da página pararia atrás dela. */
const GRAVACAO = /^\{"t":"gravar","n":(\d+),/

/** O documento de uma mudança em texto, feito uma vez para todas as escutas que o recebem. */
class TextosDaMudanca {
  /**
   * One text for each distinct list of hidden fields, so people with the same view share a single
   * serialization.
   */
  private readonly textos = new Map<string, string>()
  constructor(
    private readonly mudanca: Mudanca,
    private readonly seq: number,
  ) {}
  /**
   * Only for a change that leaves a record behind: `depois` must not be null. `aoGravar` keeps to
   * this by calling it only when the query shows the new state.
   */
  para(ocultos: readonly string[]): string {
    const chave = ocultos.join()
    let texto = this.textos.get(chave)
    if (texto === undefined) {
      const dados = semOcultos(this.mudanca.depois!, ocultosDoDocumento(ocultos, this.mudanca.id))
      texto = textoDoDocumento(this.mudanca.id, this.seq, JSON.stringify(dados))
      this.textos.set(chave, texto)
    }
    return texto
  }
}

type Pedido<T extends DoCliente['t']> = Extract<DoCliente, { t: T }>
/**
 * One handler is required for each message type of the protocol, so a new type without a handler
 * does not compile.
 */
type Atendimento = { [T in DoCliente['t']]: (conexao: Conexao, pedido: Pedido<T>) => void | Promise<void> }

export interface DependenciasDoCanal {
  armazem: Armazem
  acesso: Acesso
  contas: Contas
  pessoas: Pessoas
  espelhos: Espelhos
  uso: ContaDeUso
}

/** O canal vivo: quem está ligado, o que escuta, e o caminho de cada commit até quem o espera. */
export class Canal {
  private readonly indice = new IndiceDeEscutas<Escuta>()
  /**
   * Lets a closed session reach its connections without going through all of them. A set that
   * becomes empty is removed, or finished sessions would pile up here.
   */
  private readonly porSessao = new Map<string, Set<Conexao>>()
  /**
   * The tail of each person's write queue. The weak key lets the queue go away together with the
   * person.
   */
  private readonly gravacoes = new WeakMap<Pessoa, Promise<void>>()
  /**
   * No bound on the total, but each uid may hold 6,000 × 4,096 = 24,576,000 of weight. Heavy
   * queries therefore use up the quota long before 6,000 of them are open.
   */
  private readonly memoria = new Partilha(Number.POSITIVE_INFINITY, ESCUTAS_POR_PESSOA * PESO_DA_ESCUTA)
  private readonly recusas = new Recusas<ResultadoDaGravacao>()
  private readonly vencimentos = new WeakMap<Conexao, NodeJS.Timeout>()
  /**
   * Keeps the very function that was added to the person's `ouvintes`, since only the same
   * reference can be deleted from there later.
   */
  private readonly reavaliacoes = new WeakMap<Conexao, () => void>()
  /**
   * Also tells `entrar` whether the connection was dropped while it was waiting.
   */
  private readonly conexoes = new Set<Conexao>()
  private readonly pararDeOuvir: () => void

  constructor(private readonly d: DependenciasDoCanal) {
    this.pararDeOuvir = d.armazem.ouvir(commit => this.aoGravar(commit))
  }

  // ---- Ligar e desligar

  ligar(fio: Fio): Conexao {
    const conexao = new Conexao(fio, this.d.armazem, escuta => this.tirar(escuta))
    this.conexoes.add(conexao)
    return conexao
  }

  desligar(conexao: Conexao): void {
    // Must come before `largarPessoa`, which sets the person to null: `tirar` still needs the uid
    // to give the weight back. The loop runs over a copy because `tirar` deletes from this map.
    for (const escuta of [...conexao.escutas.values()]) this.tirar(escuta)
    this.largarPessoa(conexao)
    clearTimeout(this.vencimentos.get(conexao))
    this.conexoes.delete(conexao)
    conexao.fechar()
  }

  fechar(): void {
    this.pararDeOuvir()
    for (const conexao of [...this.conexoes]) this.desligar(conexao)
  }

  private largarPessoa(conexao: Conexao): void {
    // Harmless on a connection that never signed in: there is no listener, no person and no
    // session set to clean.
    const reavaliar = this.reavaliacoes.get(conexao)
    if (reavaliar) conexao.pessoa?.ouvintes.delete(reavaliar)
    conexao.pessoa?.soltar()
    conexao.pessoa = null
    const daSessao = this.porSessao.get(conexao.sessao)
    daSessao?.delete(conexao)
    if (daSessao?.size === 0) this.porSessao.delete(conexao.sessao)
  }

  // ---- Mensagens da página

  async receber(conexao: Conexao, texto: string): Promise<void> {
    if (conexao.encerrada) return
    // Any message counts as a sign of life, even one that is refused below.
    conexao.viva = true
    const pedido = lerJsonDeFora(texto)
    // The raw text is searched only when it did not parse. A broken text beginning with
    // `{"t":"gravar","n":7,` is thus still answered under number 7; other unreadable messages are
    // answered under 0.
    const gravacao = pedido === null && GRAVACAO.exec(texto)
    const n =
      ehMapa(pedido) && Number.isSafeInteger(pedido.n) ? (pedido.n as number) : Number(gravacao ? gravacao[1] : 0)
    try {
      if (gravacao) throw dadosDemais()
      // Only own keys count, so a type such as `toString`, inherited by every object, is refused
      // instead of being called.
      if (!ehMapa(pedido) || !Object.hasOwn(this.atendimento, String(pedido.t)))
        throw new ErroDaNuvem('invalid-argument', 'Mensagem desconhecida.')
      const tipo = pedido.t as DoCliente['t']
      // Before signing in, a page may only sign in or send a keep-alive signal. The other handlers
      // rely on this when they use `conexao.pessoa!`.
      if (tipo !== 'entrar' && tipo !== 'sinal' && !conexao.pessoa)
        throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
      await (this.atendimento[tipo] as (c: Conexao, p: unknown) => void | Promise<void>)(conexao, pedido)
    } catch (erro) {
      // Expected refusals go only to the page; anything else is reported as a failure too.
      if (!(erro instanceof ErroDaNuvem)) this.aoFalhar(erro)
      conexao.enviarErro(n, erro)
    }
  }

  aoFalhar: (erro: unknown) => void = () => {}

  private readonly atendimento: Atendimento = {
    sinal: conexao => conexao.enviar({ t: 'sinal' }),

    entrar: async (conexao, pedido) => {
      try {
        await this.entrar(conexao, pedido)
      } catch (erro) {
        // A refused sign-in ends the connection. An unexpected failure goes up to `receber`, which
        // reports it and replies with an error.
        if (!(erro instanceof ErroDaNuvem)) throw erro
        conexao.despedir(erro)
      }
    },

    ouvir: (conexao, { n, consulta: recebida, desde, acesso = '' }) => {
      const consulta = consultaDaPagina(recebida)
      const repetida = conexao.escutas.get(n)
      // A repeated number replaces the earlier query, whose weight is returned before the new one
      // is counted. The new query has already passed its format check, so a malformed one leaves
      // the earlier query running.
      if (repetida) this.tirar(repetida)
      // Throws when access is denied, and does so before any memory is taken, so a denial leaves
      // nothing to give back.
      const permitida = this.d.acesso.leitura(conexao.pessoa!, consulta)
      const peso = pesoDe(consulta)
      if (!this.memoria.ocupar(conexao.pessoa!.uid, peso))
        throw new ErroDaNuvem(
          'resource-exhausted',
          'Esta conta já acompanha consultas demais. Feche as páginas que não usa.',
        )
      const escuta = new Escuta(conexao, n, consulta, peso, permitida)
      conexao.escutas.set(n, escuta)
      // Indexed before the answer starts, so that commits arriving during the reading already find
      // this query.
      this.indice.incluir(escuta)
      // The page's copy can be continued only if it was made under the same access. Otherwise
      // `desde` is dropped and the whole result is sent, because a difference would not remove
      // fields the person may no longer see.
      const serve = Number.isSafeInteger(desde) && acesso === marcaDaLeitura(permitida)
      // Not awaited: the handler ends here while the answer goes on at the pace of the connection.
      void conexao.responder(escuta, serve ? desde : undefined)
    },

    parar: (conexao, { n }) => {
      const escuta = conexao.escutas.get(n)
      if (escuta) this.tirar(escuta)
    },

    ler: async (conexao, { n, consulta: recebida }) => {
      const consulta = consultaDaPagina(recebida)
      // A single reading: it enters neither the index nor the memory quota, so later commits do
      // not reach it.
      await conexao.ler(n, consulta, this.d.acesso.leitura(conexao.pessoa!, consulta))
    },

    contar: async (conexao, { n, consulta }) => {
      const pessoa = conexao.pessoa!
      const pedida = consultaDaPagina(consulta)
      // Contar pode ler tanto como responder.
      await pessoa.suaVez()
      conexao.enviar({ t: 'contagem', n, total: await this.d.acesso.contar(pessoa, pedida) })
    },

    gravar: async (conexao, { n, gravacao }) => {
      const pessoa = conexao.pessoa!
      const antes = this.gravacoes.get(pessoa) ?? Promise.resolve()
      // `antes` never rejects, because what is stored as the tail below swallows both outcomes.
      // The real outcome is kept in `esta` for this request alone.
      const esta = antes.then(() => this.gravar(conexao, gravacao))
      // Uma de cada vez, na ordem em que chegaram, seja por que ligação for; uma recusa não segura as seguintes.
      this.gravacoes.set(
        pessoa,
        esta.then(
          () => {},
          () => {},
        ),
      )
      const seqs = await esta
      for (const [ambiente, seq] of Object.entries(seqs)) {
        // First the channel's store must reach the commit, then this connection must have received
        // it. Only then is the write confirmed, so the page's own queries show the change before
        // `gravado` arrives.
        await this.d.armazem.alcancar(ambiente, seq)
        await conexao.emDia(ambiente)
      }
      conexao.enviar({ t: 'gravado', n, seqs })
    },

    alcancar: async (conexao, { n, ambiente, seq }) => {
      if (typeof ambiente !== 'string' || !Number.isSafeInteger(seq))
        throw new ErroDaNuvem('invalid-argument', 'Sequência inválida.')
      if (ambiente && ambiente !== conexao.pessoa!.ambiente)
        throw new ErroDaNuvem('permission-denied', 'Esta conta não pertence a este ambiente.')
      // The same two waits as after a write, here for a sequence the page learned elsewhere.
      await this.d.armazem.alcancar(ambiente, seq)
      await conexao.emDia(ambiente)
      conexao.enviar({ t: 'alcancou', n })
    },
  }

  /**
   * Also serves to renew the token on an open connection. If it resolves to the same person object
   * the queries stay open; if to another, they are all removed.
   */
  private async entrar(
    conexao: Conexao,
    { token, ambiente, historia }: Partial<Record<keyof Pedido<'entrar'>, unknown>>,
  ): Promise<void> {
    const quem = await this.d.contas.conferirToken(typeof token === 'string' ? token : '')
    const pessoa = await this.d.pessoas.obter(quem, typeof ambiente === 'string' ? ambiente : undefined)
    // The connection may have been closed during the two waits above. Registering it now would
    // leave a person and a timer that nobody releases.
    if (!this.conexoes.has(conexao)) {
      pessoa.soltar()
      return
    }
    const outra = conexao.pessoa !== null && conexao.pessoa !== pessoa
    // While `conexao.pessoa` is still the previous one, so that the weight returns to the uid that
    // took it.
    if (outra) for (const escuta of [...conexao.escutas.values()]) this.tirar(escuta)
    // Runs even when the person is the same: the earlier hold, listener and session entry are
    // undone before the new ones are set.
    this.largarPessoa(conexao)
    conexao.pessoa = pessoa
    conexao.sessao = quem.sessao
    const reavaliar = () => this.reavaliar(conexao)
    this.reavaliacoes.set(conexao, reavaliar)
    pessoa.ouvintes.add(reavaliar)
    const daSessao = this.porSessao.get(quem.sessao)
    if (daSessao) daSessao.add(conexao)
    else this.porSessao.set(quem.sessao, new Set([conexao]))

    clearTimeout(this.vencimentos.get(conexao))
    const vencer = () => conexao.despedir(new ErroDaNuvem('auth/id-token-expired', 'A sessão precisa ser renovada.'))
    // `venceEm` is in seconds and the timer in milliseconds: a token with 60 seconds left gives
    // 60,000. The earlier timer is cleared first, or a renewed connection would still be dropped
    // at the old time.
    const relogio = setTimeout(vencer, quem.venceEm * 1000 - Date.now())
    // A pending expiry must not keep the process running.
    relogio.unref()
    this.vencimentos.set(conexao, relogio)
    const { armazem } = this.d
    // For each environment, how far the page's history is still valid here; a page that sends no
    // history gets 0.
    const ateOnde = (onde: string) => [onde, typeof historia === 'string' ? armazem.valeAte(historia, onde) : 0]
    const vale = Object.fromEntries(['', pessoa.ambiente].map(ateOnde))
    conexao.enviar({ t: 'entrou', uid: quem.uid, historia: armazem.historia, vale, agora: Date.now() })
  }

  private async gravar({ pessoa, encerrada }: Conexao, recebida: unknown): Promise<Record<string, number>> {
    // Checked when the write's turn comes, not when it was queued, so a connection that closed
    // while waiting no longer writes.
    if (!pessoa || encerrada) throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
    const gravacao = conferirGravacao(recebida)
    const gravar = () => this.d.acesso.gravar(pessoa, gravacao)
    // The uid is part of the key, so two people using the same write id do not share an answer,
    // while two tabs of one person do.
    return (await this.recusas.responder(`${pessoa.uid} ${gravacao.id}`, gravar)).seqs
  }

  private tirar(escuta: Escuta): void {
    // Several paths may remove the same query; the flag makes sure its weight is returned only
    // once.
    if (escuta.fechada) return
    escuta.fechada = true
    this.memoria.largar(escuta.conexao.pessoa!.uid, escuta.peso)
    this.indice.tirar(escuta)
    escuta.conexao.escutas.delete(escuta.n)
  }

  /** O perfil, um grupo ou a conta mudou: o que a pessoa já não pode ver deixa de chegar agora. */
  private reavaliar(conexao: Conexao): void {
    for (const escuta of [...conexao.escutas.values()]) {
      try {
        const permitida = this.d.acesso.leitura(conexao.pessoa!, escuta.consulta)
        // Access is compared by content, so a change that leaves this query's permissions equal
        // does not send everything again.
        if (JSON.stringify(permitida) !== JSON.stringify(escuta.permitida)) conexao.recomecar(escuta, permitida)
      } catch (erro) {
        // The loss is handled per query, so one denial does not stop the others from being
        // checked.
        conexao.perder(escuta, erro)
      }
    }
  }

  // ---- Commits

  private aoGravar(commit: Commit): void {
    // Primeiro quem pode o quê: a mudança que tira o acesso já vale para as que vêm no mesmo commit.
    this.d.espelhos.aoGravar(commit)
    const { ambiente, seq } = commit
    const tocadas = new Set<Conexao>()
    for (const mudanca of commit.mudancas) {
      // Deleting a session record drops the connections that signed in with it.
      if (!ambiente && mudanca.colecao === SESSOES && !mudanca.depois) this.encerrarSessao(mudanca.id)
      const textos = new TextosDaMudanca(mudanca, seq)
      for (const escuta of this.indice.candidatas(caminhoDaColecao(ambiente, mudanca.colecao), mudanca)) {
        // The query already reflects everything up to its own sequence. At sequence 12 it ignores
        // commit 12 and takes 13.
        if (seq <= escuta.seq) continue
        const esta = this.mostra(escuta, mudanca.id, mudanca.depois)
        // A record that matched neither before nor after is skipped. One that matched only before,
        // such as `turno` going from `noite` to `dia` under a filter on `noite`, is noted with
        // null, meaning it left.
        if (!esta && !this.mostra(escuta, mudanca.id, mudanca.antes)) continue
        // Cada página que acompanha o registro o recebe: é uma leitura de cada uma.
        if (esta && !escuta.consulta.limite) this.d.uso.agora.banco.leituras++
        escuta.conexao.anotar(escuta, seq, mudanca.id, esta ? textos.para(escuta.permitida.ocultos) : null)
        tocadas.add(escuta.conexao)
      }
    }
    // Only after all changes are noted, so that each connection is flushed once per commit and not
    // once per record.
    for (const conexao of tocadas) conexao.descarregar(ambiente)
  }

  private mostra({ consulta, permitida }: Escuta, id: string, dados: DadosCrus | null): boolean {
    // The record must match what was asked and also fall within the rows the person may see. A
    // null state, before creation or after deletion, is never shown.
    return dados !== null && pertence(consulta, { id, dados }) && passaNosFiltros(permitida.linhas, { id, dados })
  }

  private encerrarSessao(sessao: string): void {
    for (const conexao of this.porSessao.get(sessao) ?? []) conexao.despedir(SESSAO_ENCERRADA())
  }
}
