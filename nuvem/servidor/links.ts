import { timingSafeEqual } from 'node:crypto'
import { novoId } from '../comum/caminhos'
import { ErroDaNuvem } from '../comum/erros'
import type { Banco, Lote, Transacao } from './banco'
import { resumoDe } from './segredos'
import { redeDe, Tentativas } from './tentativas'

/** Na raiz, porque quem chega só traz o token; nenhuma regra de acesso a abre. */
export const LINKS = 'links_publicos'
export const INDICES_DOS_LINKS = { [`/${LINKS}`]: [['ambiente', 'finalidade', 'alvo'], ['ate']] }

const UM_DIA = 86_400_000
/** O id do registro e, colado nele, o segredo. */
const TOKEN = /^([A-Za-z0-9]{16})([A-Za-z0-9]{27,32})$/
/** O token inteiro; o curto, para o endereço que já tem tamanho marcado, ainda traz 160 bits de segredo. */
type TamanhoDoToken = 43 | 48

export interface DestinoDoLink {
  ambiente: string
  /** Para que serve ("atesto", "convite-do-contador"): o token de uma finalidade não abre outra. */
  finalidade: string
  /** O id do que ele abre. */
  alvo: string
}

interface LinkGuardado extends DestinoDoLink {
  resumo: string
  ate: number
}

/** O registro que este token abre. */
export const linkDoToken = (token: string, destino: DestinoDoLink, ate: number): LinkGuardado & { id: string } => ({
  id: token.slice(0, 16),
  ...destino,
  resumo: resumoDe(token.slice(16)),
  ate,
})

/** A recusa de todo link que não abre; é também a de quem acha o link e já não acha o alvo. */
export const linkInvalido = (): ErroDaNuvem =>
  new ErroDaNuvem('not-found', 'Este link não é válido ou já venceu. Peça um novo a quem o enviou.')

/** Apaga de uma coleção os registros com `ate` no passado. */
export async function apagarVencidos(banco: Banco, colecao: string): Promise<void> {
  for await (const vencidos of banco.paginas(colecao, { filtros: [['ate', '<', Date.now()]] }, 500)) {
    const lote = banco.lote()
    for (const { id } of vencidos) lote.apagar(`${colecao}/${id}`)
    await banco.escrever(lote)
  }
}

/** Os links que abrem alguma coisa a quem não tem conta. Do token só se guarda o resumo: ele é visto uma vez, ao nascer. */
export class Links {
  readonly #errosPorOrigem = new Tentativas(60, 10 * 60_000, 'resource-exhausted')

  constructor(private readonly banco: Banco) {}

  /** Os anteriores do mesmo destino continuam valendo: quem não os quer chama antes `revogar`. */
  async criar(
    { ambiente, finalidade, alvo }: DestinoDoLink,
    dias: number,
    lote?: Lote,
    tamanho: TamanhoDoToken = 48,
  ): Promise<string> {
    const token = novoId(tamanho)
    const { id, ...link } = linkDoToken(token, { ambiente, finalidade, alvo }, Date.now() + dias * UM_DIA)
    await (lote ?? this.banco).criar(`${LINKS}/${id}`, link)
    return token
  }

  /** Para onde o token leva. Um link de uso único se confere e se revoga na mesma transação `t`. */
  conferir = (finalidade: string, token: string, origem: string, t?: Transacao): Promise<DestinoDoLink> =>
    this.#errosPorOrigem.seErrar(redeDe(origem), () => this.#abrir(finalidade, token, t ?? this.banco))

  async #abrir(finalidade: string, token: string, banco: Pick<Banco | Transacao, 'ler'>): Promise<DestinoDoLink> {
    const [, id, segredo = ''] = TOKEN.exec(token) ?? []
    const link = id ? await banco.ler<LinkGuardado>(`${LINKS}/${id}`) : null
    const confere = timingSafeEqual(Buffer.from(resumoDe(segredo)), Buffer.from(link?.resumo ?? resumoDe('')))
    if (!link || !confere || link.finalidade !== finalidade || !(link.ate > Date.now())) throw linkInvalido()
    return { ambiente: link.ambiente, finalidade, alvo: link.alvo }
  }

  /** Derruba todos os links do destino. */
  async revogar(destino: DestinoDoLink, t?: Transacao): Promise<void> {
    if (!t) return this.banco.transacao(propria => this.revogar(destino, propria))
    const links = await t.buscar(LINKS, {
      filtros: [
        ['ambiente', '==', destino.ambiente],
        ['finalidade', '==', destino.finalidade],
        ['alvo', '==', destino.alvo],
      ],
    })
    for (const { id } of links) t.apagar(`${LINKS}/${id}`)
  }

  esquecerVencidos = (): Promise<void> => apagarVencidos(this.banco, LINKS)
}
