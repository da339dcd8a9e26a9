import { randomInt } from 'node:crypto'
import { novoId } from '../comum/caminhos'
import { ErroDaNuvem } from '../comum/erros'
import type { Banco } from './banco'
import { apagarVencidos, type DestinoDoLink } from './links'
import { assinar, assinaturaConfere, idDoResumo } from './segredos'
import { redeDe, Tentativas } from './tentativas'

/** Na raiz, como os links; nenhuma regra de acesso as abre. */
const CODIGOS = 'codigos_publicos'
const SESSOES = 'sessoes_por_codigo'
const POR_DESTINO = ['ambiente', 'finalidade', 'alvo']
export const INDICES_DOS_CODIGOS = {
  [`/${CODIGOS}`]: [POR_DESTINO, ['ate']],
  [`/${SESSOES}`]: [POR_DESTINO, ['ate']],
}

export const MINUTOS_DO_CODIGO = 10
const ERROS_POR_CODIGO = 5
const CODIGOS_POR_HORA = 6
const TENTATIVAS_POR_ORIGEM = 60
const UM_MINUTO = 60_000

interface Guardado extends DestinoDoLink {
  contato: string
  ate: number
}

interface CodigoGuardado extends Guardado {
  resumo: string
  erros: number
}

/** A mesma frase para o código errado, vencido, gasto e o que nunca existiu. */
const codigoInvalido = () =>
  new ErroDaNuvem('permission-denied', 'O código não confere ou já venceu. Confira os números, ou peça outro.')
const sessaoInvalida = () => new ErroDaNuvem('permission-denied', 'O seu acesso venceu. Peça um código novo.')

const normalizar = (contato: string) => contato.trim().toLowerCase()
const soODestino = ({ ambiente, finalidade, alvo }: DestinoDoLink): DestinoDoLink => ({ ambiente, finalidade, alvo })
const idDoCodigo = ({ ambiente, finalidade, alvo }: DestinoDoLink, contato: string) =>
  idDoResumo(JSON.stringify([ambiente, finalidade, alvo, normalizar(contato)]))
const textoDoCodigo = (id: string, codigo: string) => `codigo/${id}/${codigo}`
/** Do token só se guarda o resumo, que é também o id. */
const caminhoDaSessao = (token: string) => `${SESSOES}/${idDoResumo(token)}`

/** Os códigos de seis números que abrem alguma coisa a quem não tem conta, e a sessão que nasce deles. */
export class Codigos {
  readonly #chave: Uint8Array
  // Cada código novo traz outras cinco tentativas: sem este limite, bastaria pedir muitos.
  readonly #pedidosPorContato = new Tentativas(CODIGOS_POR_HORA, 60 * UM_MINUTO, 'resource-exhausted')
  readonly #pedidosPorOrigem = new Tentativas(TENTATIVAS_POR_ORIGEM, 10 * UM_MINUTO, 'resource-exhausted')
  readonly #errosPorOrigem = new Tentativas(TENTATIVAS_POR_ORIGEM, 10 * UM_MINUTO, 'resource-exhausted')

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
  async criar(destino: DestinoDoLink, contato: string, origem: string): Promise<string> {
    const id = idDoCodigo(destino, contato)
    this.#pedidosPorOrigem.contar(redeDe(origem))
    this.#pedidosPorContato.contar(id)
    const codigo = String(randomInt(1_000_000)).padStart(6, '0')
    await this.banco.gravar(`${CODIGOS}/${id}`, {
      ...soODestino(destino),
      contato: normalizar(contato),
      resumo: assinar(this.#chave, textoDoCodigo(id, codigo)),
      erros: 0,
      ate: Date.now() + MINUTOS_DO_CODIGO * UM_MINUTO,
    } satisfies CodigoGuardado)
    return codigo
  }

  /** Troca o código por uma sessão de `minutos`, que só abre este destino. */
  async conferir(
    destino: DestinoDoLink,
    contato: string,
    codigo: string,
    minutos: number,
    origem: string,
  ): Promise<string> {
    const rede = redeDe(origem)
    this.#errosPorOrigem.contar(rede)
    const id = idDoCodigo(destino, contato)
    const caminho = `${CODIGOS}/${id}`
    const token = novoId(43)
    const confere = await this.banco.transacao(async t => {
      const guardado = await t.ler<CodigoGuardado>(caminho)
      const certo = assinaturaConfere(this.#chave, textoDoCodigo(id, codigo.replace(/\s/g, '')), guardado?.resumo ?? '')
      const { erros = 0, ate = Date.now() + MINUTOS_DO_CODIGO * UM_MINUTO } = guardado ?? {}
      if (!guardado || !certo || ate <= Date.now() || erros >= ERROS_POR_CODIGO) {
        // Também onde não há código: pelo tempo da resposta, um estranho saberia quem pode pedir um.
        t.mesclar(caminho, { erros: erros + 1, ate })
        return false
      }
      t.apagar(caminho)
      t.criar(caminhoDaSessao(token), {
        ...soODestino(destino),
        contato: guardado.contato,
        ate: Date.now() + minutos * UM_MINUTO,
      } satisfies Guardado)
      return true
    })
    if (!confere) throw codigoInvalido()
    this.#errosPorOrigem.devolver(rede)
    this.#pedidosPorOrigem.devolver(rede)
    this.#pedidosPorContato.perdoar(id)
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
    for (const colecao of [CODIGOS, SESSOES]) await apagarVencidos(this.banco, colecao)
  }
}
