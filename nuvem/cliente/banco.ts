import { novoId } from '../comum/caminhos'
import type { CamposDe, PartesDe } from '../comum/colecoes'
import {
  CAMPO_ID,
  type ConsultaCrua,
  conferirConsulta,
  type Filtro,
  type Operador,
  type Ordem,
  valorNoCampo,
} from '../comum/consulta'
import { ErroDaNuvem } from '../comum/erros'
import type { Escrita } from '../comum/escrita'
import { codificar, type DadosCrus, MarcaDeEscrita, somar } from '../comum/valores'
import { atualizacao, criacao, exclusao, gravacao, type OpcoesDaEscrita, type OpcoesDoGravar } from './escritas'
import type { OpcoesDaGravacao } from './fila'
import { nuvemAtual } from './nuvem'
import {
  type Alvo,
  type Banco,
  Consulta,
  consultaDoAlvo,
  type DocumentoDaConsulta,
  ReferenciaDaColecao,
  ReferenciaDoDocumento,
  type RetratoDaConsulta,
  type RetratoDoDocumento,
} from './referencias'
import { DocumentoLido, RetratoDaVista } from './vista'

/** O banco desta página. */
export const bancoDeDados: Banco = {
  get nuvem() {
    return nuvemAtual()
  },
}

// ─── Referências e consultas ───

export const colecaoPorCaminho = (banco: Banco, ...segmentos: string[]): ReferenciaDaColecao =>
  new ReferenciaDaColecao(banco, segmentos.join('/'))

export const documentoPorCaminho = <Nome extends string = string>(
  banco: Banco,
  ...segmentos: string[]
): ReferenciaDoDocumento<Nome> => new ReferenciaDoDocumento(banco, segmentos.join('/'))

/** Um documento novo, com o id feito neste aparelho: existe antes de haver sinal. */
export const documentoNovo = <Nome extends string = string>(
  colecao: ReferenciaDaColecao,
): ReferenciaDoDocumento<Nome> => new ReferenciaDoDocumento(colecao.banco, `${colecao.caminho}/${novoId()}`)

export type Restricao = (consulta: ConsultaCrua) => ConsultaCrua

/** O id do documento, no lugar de um campo. */
export const idDoDocumento = (): string => CAMPO_ID

export const onde = (campo: string, operador: Operador, valor: unknown): Restricao => {
  const filtro: Filtro = [campo, operador, codificar(valor, campo)]
  return c => ({ ...c, filtros: [...c.filtros, filtro] })
}

export const ordenarPor = (campo: string, direcao: Ordem[1] = 'asc'): Restricao => {
  const ordem: Ordem = [campo, direcao]
  return c => ({ ...c, ordem: [...c.ordem, ordem] })
}

export const limitar =
  (limite: number): Restricao =>
  c => ({ ...c, limite })

/** Continua depois deste documento, na ordem dada antes na mesma consulta. */
export const depoisDe =
  (doc: Pick<DocumentoDaConsulta, 'id' | 'data'>): Restricao =>
  c => {
    const visto = { id: doc.id, dados: doc.data<DadosCrus>() }
    return { ...c, depoisDe: { id: doc.id, valores: c.ordem.map(([campo]) => codificar(valorNoCampo(visto, campo))) } }
  }

export const consulta = (de: Consulta, ...restricoes: Restricao[]): Consulta =>
  new Consulta(de.banco, conferirConsulta(restricoes.reduce((crua, restringir) => restringir(crua), de.crua)))

// ─── Leituras ───

export interface OpcoesDaLeitura {
  /** Sem dizer, do servidor quando há rede e da cópia do aparelho quando não há. */
  de?: 'servidor' | 'copia'
}

export async function lerDocumento(
  ref: ReferenciaDoDocumento,
  { de }: OpcoesDaLeitura = {},
): Promise<RetratoDoDocumento> {
  const { docs, temPendencias, daCopia } = await ref.banco.nuvem.nucleo.ler(consultaDoAlvo(ref), de)
  return new DocumentoLido(ref, docs[0]?.data(), temPendencias, daCopia)
}

export async function lerConsulta({ banco, crua }: Consulta, { de }: OpcoesDaLeitura = {}): Promise<RetratoDaConsulta> {
  return new RetratoDaVista(await banco.nuvem.nucleo.ler(crua, de), [])
}

export const contarConsulta = async ({ banco, crua }: Consulta): Promise<number> => banco.nuvem.nucleo.contar(crua)

export interface OpcoesDaEscuta {
  /** Avisa também quando só muda se a resposta é da cópia, se está atrasada ou se há escrita pendente. */
  incluirEstado?: boolean
}

export interface Observador<R> {
  next?: (retrato: R) => void
  error?: (erro: Error) => void
  complete?: () => void
}

export type Argumento<R> = ((retrato: R) => void) | Observador<R> | OpcoesDaEscuta | undefined
export type RetratoDe<A extends Alvo> = A extends Consulta ? RetratoDaConsulta : RetratoDoDocumento

/** Separa o observador das opções, que podem vir antes ou depois; uma segunda função recebe o erro. */
function lerArgumentos<R>(argumentos: readonly Argumento<R>[]): { observador: Observador<R>; opcoes: OpcoesDaEscuta } {
  const [next, error] = argumentos.filter(a => typeof a === 'function')
  const objetos = argumentos.filter(a => typeof a === 'object')
  const observador = objetos.find(a => 'next' in a || 'error' in a) as Observador<R> | undefined
  return {
    observador: observador ?? {
      ...(next && { next }),
      ...(error && { error: error as unknown as (erro: Error) => void }),
    },
    opcoes: Object.assign({}, ...objetos.filter(a => a !== observador)),
  }
}

/** Ouve um documento ou uma consulta até a função devolvida ser chamada. */
export function ouvir<A extends Alvo>(alvo: A, ...argumentos: Argumento<RetratoDe<A>>[]): () => void {
  const { observador, opcoes } = lerArgumentos(argumentos)
  let anterior: RetratoDaVista | null = null
  return alvo.banco.nuvem.assinar(consultaDoAlvo(alvo), {
    aoVer: vista => {
      const mudou = anterior?.docs !== vista.docs
      const outroEstado = (['daCopia', 'atrasada', 'temPendencias'] as const).some(e => anterior?.[e] !== vista[e])
      if (!mudou && !(opcoes.incluirEstado && outroEstado)) return undefined
      const retrato = new RetratoDaVista(vista, anterior?.docs ?? [])
      anterior = retrato
      return () => {
        const visto: RetratoDaConsulta | RetratoDoDocumento =
          alvo instanceof ReferenciaDoDocumento
            ? new DocumentoLido(alvo, vista.docs[0]?.data(), vista.temPendencias, vista.daCopia)
            : retrato
        observador.next?.(visto as RetratoDe<A>)
      }
    },
    aoFalhar: erro => observador.error?.(erro),
  })
}

// ─── Escritas ───

const gravarTudo = async (banco: Banco, escritas: Escrita[]): Promise<void> => banco.nuvem.nucleo.gravar(escritas)

/** Troca o documento inteiro; com `merge`, junta os campos aos que já estão lá. */
export const gravarDocumento = async <Nome extends string>(
  ref: ReferenciaDoDocumento<Nome>,
  dados: CamposDe<Nome>,
  opcoes?: OpcoesDoGravar,
): Promise<void> => gravarTudo(ref.banco, [gravacao(ref, dados, opcoes)])

/** Falha quando o documento já existe. */
export const criarDocumento = async <Nome extends string>(
  ref: ReferenciaDoDocumento<Nome>,
  dados: CamposDe<Nome>,
): Promise<void> => gravarTudo(ref.banco, [criacao(ref, dados)])

/** Muda só estes campos ("endereco.cidade" alcança dentro de um mapa); falha quando o documento não existe. */
export const atualizarDocumento = async <Nome extends string>(
  ref: ReferenciaDoDocumento<Nome>,
  patch: PartesDe<Nome>,
  opcoes?: OpcoesDaEscrita,
): Promise<void> => gravarTudo(ref.banco, [atualizacao(ref, patch, opcoes)])

export const apagarDocumento = async (ref: ReferenciaDoDocumento): Promise<void> =>
  gravarTudo(ref.banco, [exclusao(ref)])

/** Várias escritas que entram juntas ou não entram. */
export class Lote {
  private readonly escritas: Escrita[] = []
  private readonly opcoes: OpcoesDaGravacao = {}
  private confirmado = false

  constructor(private readonly banco: Banco) {}

  gravar<Nome extends string>(ref: ReferenciaDoDocumento<Nome>, dados: CamposDe<Nome>, opcoes?: OpcoesDoGravar): this {
    this.escritas.push(gravacao(ref, dados, opcoes))
    return this
  }

  criar<Nome extends string>(ref: ReferenciaDoDocumento<Nome>, dados: CamposDe<Nome>, opcoes?: OpcoesDaEscrita): this {
    this.escritas.push(criacao(ref, dados, opcoes))
    return this
  }

  atualizar<Nome extends string>(
    ref: ReferenciaDoDocumento<Nome>,
    patch: PartesDe<Nome>,
    opcoes?: OpcoesDaEscrita,
  ): this {
    this.escritas.push(atualizacao(ref, patch, opcoes))
    return this
  }

  apagar(ref: ReferenciaDoDocumento, opcoes?: OpcoesDaEscrita): this {
    this.escritas.push(exclusao(ref, opcoes))
    return this
  }

  /** Este registro nasce no lote: o que se gravar depois com o id dele num campo só entra se ele entrar. */
  fazNascer({ id }: ReferenciaDoDocumento, aoGuardar?: (id: string) => void): this {
    this.opcoes.cria = id
    this.opcoes.aoGuardar = () => aoGuardar?.(id)
    return this
  }

  async confirmar(): Promise<void> {
    if (this.confirmado) throw new ErroDaNuvem('failed-precondition', 'Este lote já foi gravado.')
    this.confirmado = true
    await this.banco.nuvem.nucleo.gravar(this.escritas, this.opcoes)
  }
}

export const novoLote = (banco: Banco): Lote => new Lote(banco)

/** A hora em que o servidor grava, e não a do aparelho. */
export const horaDoServidor = (): MarcaDeEscrita => new MarcaDeEscrita({ $m: 'hora' })
export const apagarCampo = (): MarcaDeEscrita => new MarcaDeEscrita({ $m: 'apagar' })
/** Acrescenta os que faltam; os que já estão na lista não se repetem. */
export const unirNaLista = (...valores: unknown[]): MarcaDeEscrita =>
  new MarcaDeEscrita({ $m: 'unir', v: valores.map(v => codificar(v)) })
export const tirarDaLista = (...valores: unknown[]): MarcaDeEscrita =>
  new MarcaDeEscrita({ $m: 'tirar', v: valores.map(v => codificar(v)) })
export { somar }
