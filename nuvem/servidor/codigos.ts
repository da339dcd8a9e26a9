import { randomInt } from 'node:crypto'
import { novoId } from '../comum/caminhos'
import { ErroDaNuvem } from '../comum/erros'
import { somar } from '../comum/valores'
import type { Banco } from './banco'
import { diaDoNegocio } from './fuso'
import { apagarVencidos, type DestinoDoLink } from './links'
import { assinar, assinaturaConfere, idDoResumo } from './segredos'
import { muitasTentativas, redeDe, Tentativas } from './tentativas'

/** Na raiz, como os links; nenhuma regra de acesso as abre. */
const CODIGOS = 'codigos_publicos'
const SESSOES = 'sessoes_por_codigo'
/** De cada contato, quantos códigos errados houve seguidos, e de cada destino quantos códigos de hoje ninguém acertou. */
const ERROS = 'erros_de_codigo'
const POR_DESTINO = ['ambiente', 'finalidade', 'alvo']
export const INDICES_DOS_CODIGOS = {
  [`/${CODIGOS}`]: [POR_DESTINO, ['ate']],
  [`/${SESSOES}`]: [POR_DESTINO, ['ate']],
  [`/${ERROS}`]: [['ate']],
}

export const MINUTOS_DO_CODIGO = 10
const ERROS_POR_CODIGO = 5
const CODIGOS_POR_HORA = 6
const DIGITOS = 6
/** Com tantos números não há o que adivinhar: o código aguenta os erros de outros, e vale enquanto não se pode pedir mais. */
const DIGITOS_DO_COMPRIDO = 12
const MINUTOS_DO_COMPRIDO = 60
/** Cada um é uma carta que o dono do contato recebe sem a ter pedido. */
const DE_TODOS_POR_HORA = 12
/** Cinco erros em cada conta, por milhares de contas, acertavam nalguma; e por muitas empresas, numa delas. */
const CURTOS_SEM_ACERTO_POR_DIA = 200
const CURTOS_DE_TODAS_POR_DIA = 1_000
/** Na troca de turno, a rede de um posto é a de todos os que lá estão. */
export const PEDIDOS_POR_REDE = 300
const ERROS_POR_REDE = 60
const UM_MINUTO = 60_000
const UMA_HORA = 60 * UM_MINUTO
const ERROS_SEM_ESPERA = 20
const MAIOR_ESPERA_EM_HORAS = 24
const ESQUECER_ERROS_MS = 30 * 24 * UMA_HORA

interface Guardado extends DestinoDoLink {
  contato: string
  ate: number
}

interface CodigoGuardado extends Guardado {
  resumo: string
  erros: number
  comprido?: boolean
  /** O sinal da rede de onde se pediu, que não deixa ler qual é. */
  rede?: string
  /** Onde se conta, neste dia, o que ninguém acertou; só no que se pede a qualquer um. */
  contadores?: string[]
}

interface OpcoesDoCodigo {
  /**
   * Para o código que só nasce a pedido de quem já entrou: errar não dá outros a ninguém, e a espera só serviria a quem
   * quisesse atrapalhar.
   */
  semEspera?: boolean
  /**
   * Para o que se pede sem link nem conta, sabendo só de quem é o contato: a espera fecharia a porta ao dono dele. Cada rede tem
   * os seus pedidos, e a quem pedem ou erram demais o código passa a ir mais comprido.
   */
  aQualquerUm?: boolean
}

export const minutosDoCodigo = (codigo: string): number =>
  codigo.length > DIGITOS ? MINUTOS_DO_COMPRIDO : MINUTOS_DO_CODIGO

interface ErrosSeguidos {
  erros: number
  /** Quando este contato volta a poder pedir um código. */
  esperaAte: number
  ate: number
}

/**
 * Pouco a pouco, com paciência, adivinhava-se qualquer código: depois de vinte erros o seguinte espera uma hora, depois de
 * mais cinco duas, e por aí fora até um dia.
 */
function maisUmErro({ erros, ate }: ErrosSeguidos, agora: number): ErrosSeguidos {
  const seguidos = ate > agora ? erros + 1 : 1
  const horas = Math.min(MAIOR_ESPERA_EM_HORAS, 2 ** Math.floor((seguidos - ERROS_SEM_ESPERA) / ERROS_POR_CODIGO))
  const esperaAte = seguidos < ERROS_SEM_ESPERA ? 0 : agora + horas * UMA_HORA
  return { erros: seguidos, esperaAte, ate: agora + ESQUECER_ERROS_MS }
}

const SEM_ERROS: ErrosSeguidos = { erros: 0, esperaAte: 0, ate: 0 }

/** A mesma frase para o código errado, vencido, gasto e o que nunca existiu. */
const codigoInvalido = () =>
  new ErroDaNuvem('permission-denied', 'O código não confere ou já venceu. Confira os números, ou peça outro.')
const sessaoInvalida = () => new ErroDaNuvem('permission-denied', 'O seu acesso venceu. Peça um código novo.')

const normalizar = (contato: string) => contato.trim().toLowerCase()
const soODestino = ({ ambiente, finalidade, alvo }: DestinoDoLink): DestinoDoLink => ({ ambiente, finalidade, alvo })
const idDoCodigo = ({ ambiente, finalidade, alvo }: DestinoDoLink, contato: string) =>
  idDoResumo(JSON.stringify([ambiente, finalidade, alvo, normalizar(contato)]))
/** No lugar do ambiente, quando se contam os de todas as empresas. */
const DE_TODAS = '*'
const semAcertoDeHoje = ({ ambiente, finalidade, alvo }: DestinoDoLink) =>
  `${ERROS}/${idDoResumo(JSON.stringify([ambiente, finalidade, alvo, diaDoNegocio()]))}`
/** À parte por finalidade: a recusa que se ouve numa diria se os pedidos calados de outra acharam uma conta. */
const pedidosDaRede = ({ finalidade }: DestinoDoLink, rede: string) => `${finalidade} ${rede}`
const textoDoCodigo = (id: string, codigo: string) => `codigo/${id}/${codigo}`
/** Do token só se guarda o resumo, que é também o id. */
const caminhoDaSessao = (token: string) => `${SESSOES}/${idDoResumo(token)}`

/** Os códigos que abrem alguma coisa a quem não tem conta, e a sessão que nasce deles. */
export class Codigos {
  readonly #chave: Uint8Array
  // Cada código novo traz outras cinco tentativas: sem este limite, bastaria pedir muitos.
  readonly #pedidosPorContato = new Tentativas(CODIGOS_POR_HORA, 60 * UM_MINUTO, 'resource-exhausted')
  readonly #pedidosDeTodos = new Tentativas(DE_TODOS_POR_HORA, 60 * UM_MINUTO, 'resource-exhausted')
  readonly #pedidosPorRede = new Tentativas(PEDIDOS_POR_REDE, 10 * UM_MINUTO, 'resource-exhausted')
  readonly #errosPorRede = new Tentativas(Number.POSITIVE_INFINITY, 10 * UM_MINUTO)

  constructor(
    private readonly banco: Banco,
    chave: Uint8Array,
  ) {
    this.#chave = chave
  }

  /**
   * Um código novo para este contato; o anterior deixa de valer. Quem chama o manda, e não o guarda nem o registra. A
   * recusa de quem pede demais só a ouve quem pode pedir: a um estranho responde-se o mesmo, com ela ou sem ela.
   */
  async criar(
    destino: DestinoDoLink,
    contato: string,
    origem: string,
    { semEspera, aQualquerUm }: OpcoesDoCodigo = {},
  ): Promise<string> {
    const id = idDoCodigo(destino, contato)
    const rede = redeDe(origem)
    this.#pedidosPorRede.contar(pedidosDaRede(destino, rede))
    const pedidos = this.#pedidosPorContato.contar(aQualquerUm ? `${id} ${rede}` : id)
    const contadores = aQualquerUm ? [destino, { ...destino, ambiente: DE_TODAS }].map(semAcertoDeHoje) : []
    const comprido = !!aQualquerUm && (await this.#atrapalham(contadores, id, pedidos))
    if (!aQualquerUm && !semEspera) await this.#conferirEspera(id)
    const digitos = comprido ? DIGITOS_DO_COMPRIDO : DIGITOS
    const codigo = String(randomInt(10 ** digitos)).padStart(digitos, '0')
    await this.banco.gravar(`${CODIGOS}/${id}`, {
      ...soODestino(destino),
      contato: normalizar(contato),
      resumo: assinar(this.#chave, textoDoCodigo(id, codigo)),
      erros: 0,
      ate: Date.now() + minutosDoCodigo(codigo) * UM_MINUTO,
      comprido,
      rede: this.#sinalDaRede(rede),
      contadores,
    } satisfies CodigoGuardado)
    return codigo
  }

  async #atrapalham(contadores: readonly string[], id: string, daRede: number): Promise<boolean> {
    const deTodos = this.#pedidosDeTodos.contar(id)
    const lote = this.banco.lote()
    for (const contador of contadores) lote.mesclar(contador, { semAcerto: somar(1), ate: Date.now() + 24 * UMA_HORA })
    await this.banco.escrever(lote)
    const [doDestino, deTodas] = await Promise.all(
      contadores.map(contador => this.banco.ler<{ semAcerto: number }>(contador)),
    )
    const seguidos = await this.banco.ler<Partial<ErrosSeguidos>>(`${ERROS}/${id}`)
    return (
      // O último que esta rede pode pedir tem de valer até ela poder pedir outro.
      daRede >= CODIGOS_POR_HORA ||
      deTodos > CODIGOS_POR_HORA ||
      (doDestino?.semAcerto ?? 0) > CURTOS_SEM_ACERTO_POR_DIA ||
      (deTodas?.semAcerto ?? 0) > CURTOS_DE_TODAS_POR_DIA ||
      (seguidos?.erros ?? 0) >= ERROS_SEM_ESPERA
    )
  }

  async #conferirEspera(id: string): Promise<void> {
    const guardado = await this.banco.ler<Partial<ErrosSeguidos>>(`${ERROS}/${id}`)
    const esperarMs = (guardado?.esperaAte ?? 0) - Date.now()
    if (esperarMs <= 0) return
    const horas = Math.ceil(esperarMs / UMA_HORA)
    const frase = `Houve muitos códigos errados seguidos. Peça outro daqui a ${horas === 1 ? 'uma hora' : `${horas} horas`}.`
    throw new ErroDaNuvem('resource-exhausted', frase, { esperarMs })
  }

  #sinalDaRede = (rede: string): string => assinar(this.#chave, `rede/${rede}`)

  /**
   * Troca o código por uma sessão de `minutos`, que só abre este destino. De uma rede de onde se errou demais, só entram os
   * códigos que ela pediu: quem experimenta os dos outros para, e quem está ao lado dele não.
   */
  async conferir(
    destino: DestinoDoLink,
    contato: string,
    codigo: string,
    minutos: number,
    origem: string,
  ): Promise<string> {
    const rede = redeDe(origem)
    const erraramDemais = this.#errosPorRede.contar(rede) > ERROS_POR_REDE
    const id = idDoCodigo(destino, contato)
    const caminho = `${CODIGOS}/${id}`
    const seguidos = `${ERROS}/${id}`
    // Onde não há código nem houve erros, o que se grava é da rede: quem inventa contatos não enche o banco.
    const deNinguem = idDoResumo(this.#sinalDaRede(rede))
    const token = novoId(43)
    const confere = await this.banco.transacao(async t => {
      const guardado = await t.ler<CodigoGuardado>(caminho)
      const certo = assinaturaConfere(this.#chave, textoDoCodigo(id, codigo.replace(/\s/g, '')), guardado?.resumo ?? '')
      const { erros = 0, ate = Date.now() + MINUTOS_DO_CODIGO * UM_MINUTO } = guardado ?? {}
      const gasto = erros >= ERROS_POR_CODIGO && !guardado?.comprido
      const alheio = erraramDemais && guardado?.rede !== this.#sinalDaRede(rede)
      if (!guardado || !certo || ate <= Date.now() || gasto || alheio) {
        // Também onde não há código: pelo tempo da resposta, um estranho saberia quem pode pedir um.
        t.mesclar(guardado ? caminho : `${CODIGOS}/${deNinguem}`, { erros: alheio ? erros : erros + 1, ate })
        // Sem um código que ainda se pudesse adivinhar, errar só serviria para fechar a porta ao dono do contato.
        const adivinhava = !!guardado?.resumo && ate > Date.now() && !gasto && !alheio
        const antes = await t.ler<ErrosSeguidos>(seguidos)
        if (adivinhava) t.mesclar(seguidos, maisUmErro(antes ?? SEM_ERROS, Date.now()))
        else t.mesclar(antes ? seguidos : `${ERROS}/${deNinguem}`, { ate: antes?.ate ?? 0 })
        return false
      }
      t.apagar(caminho)
      t.apagar(seguidos)
      for (const contador of guardado.contadores ?? []) t.mesclar(contador, { semAcerto: somar(-1) })
      t.criar(caminhoDaSessao(token), {
        ...soODestino(destino),
        contato: guardado.contato,
        ate: Date.now() + minutos * UM_MINUTO,
      } satisfies Guardado)
      return true
    })
    if (!confere) throw erraramDemais ? muitasTentativas('resource-exhausted') : codigoInvalido()
    this.#errosPorRede.devolver(rede)
    this.#pedidosPorRede.devolver(pedidosDaRede(destino, rede))
    for (const chave of [id, `${id} ${rede}`]) this.#pedidosPorContato.perdoar(chave)
    this.#pedidosDeTodos.perdoar(id)
    return token
  }

  /** O contato de quem abriu a sessão; lança quando ela não vale neste destino. */
  async sessao({ ambiente, finalidade, alvo }: DestinoDoLink, token: string): Promise<string> {
    const sessao = await this.banco.ler<Guardado>(caminhoDaSessao(token))
    const destaqui = sessao?.ambiente === ambiente && sessao.finalidade === finalidade && sessao.alvo === alvo
    if (!destaqui || sessao.ate <= Date.now()) throw sessaoInvalida()
    return sessao.contato
  }

  /** Derruba o código e as sessões do contato; sem ele, os de todos. */
  async encerrar({ ambiente, finalidade, alvo }: DestinoDoLink, contato?: string): Promise<void> {
    await this.banco.transacao(async t => {
      for (const colecao of [CODIGOS, SESSOES]) {
        const guardados = await t.buscar<Guardado>(colecao, {
          filtros: [
            ['ambiente', '==', ambiente],
            ['finalidade', '==', finalidade],
            ['alvo', '==', alvo],
          ],
        })
        for (const guardado of guardados)
          if (contato === undefined || guardado.contato === normalizar(contato)) t.apagar(`${colecao}/${guardado.id}`)
      }
    })
  }

  async esquecerVencidos(): Promise<void> {
    for (const colecao of [CODIGOS, SESSOES, ERROS]) await apagarVencidos(this.banco, colecao)
  }
}
