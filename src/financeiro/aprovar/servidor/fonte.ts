/*
 * Defines what each kind of request must supply and turns its records into one common shape. A
 * `Fonte` says where the records live, which ones wait, how to describe them, who judges them and
 * how the wait ended; the code that keeps the box works through this contract alone.
 * `descreverPedido` normalises the description, and its output is compared with the stored request
 * to decide whether to write, so equal records must give equal results.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import type { Ator } from '@/sessao/permissoes/ator'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { anexosDoPedido } from '../caixa/anexosDoPedido'
import type { PedidoNaCaixa, TipoDeAprovacao } from '../caixa/caixa'
import type { Desfecho } from '../historico/tipos'
import type { Equipe } from './equipe'
import type { Leitor } from './regrasDeHoje'

export interface Registro {
  id: string
}

type Texto = string | null | undefined

interface Descricao {
  titulo: string
  detalhe?: Texto
  contraparte?: Texto
  solicitanteNome?: Texto
  empresaId?: Texto
  valorCentavos?: number
  vence?: Texto
  /**
   * Left as unknown because sources keep this moment in different forms; `descreverPedido` passes
   * it through `paraISO`.
   */
  desde: unknown
  endereco: string
}

/** As regras de hoje, para os registros de uma fonte. */
export interface Juiz<R> {
  /** Falso quando a política dispensa a aprovação. */
  exige?(registro: R): boolean
  /** Com `ausente`, a pessoa é o substituto dele. */
  aceita(registro: R, pessoa: Ator, ausente?: Ator): boolean
}

/** De onde vêm os pedidos de um tipo. */
export interface Fonte<R extends Registro = Registro> {
  tipo: TipoDeAprovacao
  colecao: ColecaoConhecida
  /** Traz todos os que podem estar esperando. */
  abertos: Filtro
  /**
   * Has the final word on waiting: `abertos` is only a query and may bring records that this then
   * rejects.
   */
  espera(registro: R): boolean
  descrever(registro: R, equipe: Equipe): Descricao
  /**
   * Reads the rules once for the whole batch, so that the returned judge can answer synchronously
   * for each record and person.
   */
  lerJuiz(t: Leitor, ambiente: string, registros: readonly R[], hoje: Dia): Promise<Juiz<R>>
  /** Como acabou a espera; nulo quando quem decidiu já o escreveu no histórico. */
  desfecho(registro: R): Desfecho | null
}

/**
 * The three scope fields default to null and the record's own values override them, so the reach
 * rule meets an explicit null instead of a missing field.
 */
export const alcanca = (pessoa: Ator, colecao: ColecaoConhecida, registro: Registro): boolean =>
  estaAoAlcance(colecao, pessoa, {
    id: registro.id,
    dados: { empresaId: null, clienteId: null, postoId: null, ...registro } as DadosCrus,
  })

export function descreverPedido<R extends Registro>(
  fonte: Fonte<R>,
  registro: R,
  equipe: Equipe,
): Omit<PedidoNaCaixa, 'id' | 'aprovadores' | 'semAprovador'> {
  const descricao = fonte.descrever(registro, equipe)
  const texto = (valor: Texto) => valor?.trim() ?? ''
  // Keeps the day of a date with time, '2030-05-10T12:00' becoming '2030-05-10'. Whatever is not
  // an ISO day after the cut is stored as null.
  const vence = descricao.vence?.slice(0, 10)
  // These four values make up `versao`, as in ["Luz","Fornecedor","Ana",12500]. A new amount
  // changes the version; a new detail or due date does not. The order of the keys is part of the
  // string, so reordering them would change the version of every request.
  const oQueSeDecide = {
    titulo: texto(descricao.titulo),
    contraparte: texto(descricao.contraparte),
    solicitanteNome: texto(descricao.solicitanteNome),
    valorCentavos: Number.isFinite(descricao.valorCentavos) ? descricao.valorCentavos! : null,
  }
  return {
    ...oQueSeDecide,
    versao: JSON.stringify(Object.values(oQueSeDecide)),
    tipo: fonte.tipo,
    alvoId: registro.id,
    detalhe: texto(descricao.detalhe),
    empresaId: texto(descricao.empresaId),
    vence: ehDiaIso(vence) ? vence : null,
    desde: paraISO(descricao.desde),
    endereco: descricao.endereco,
    anexos: anexosDoPedido(registro),
  }
}
