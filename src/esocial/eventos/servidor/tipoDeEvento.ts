import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import type { ContextoDaMontagem } from '../../montagem/contexto'
import type { ResultadoDaMontagem } from '../../montagem/resultado'
import type { AmbienteDoEvento, EventoEsocial, OperacaoDeTabela, OrigemDoEvento, ReferenciaDoEvento } from '../../tipos'
import type { MesaDoEsocial } from './mesa'

export interface PedidoDeEvento<Entrada = object> {
  empresa: Empresa
  ambiente: AmbienteDoEvento
  /** Veio de fora: o CPF e a matrícula saem da ficha, e a `origem` tem de ser conferida. */
  referencia: ReferenciaDoEvento
  origem?: OrigemDoEvento | null
  /** Numa tabela da empresa, o mês de que se quer a linha. */
  desde?: Mes
  /** O evento que se está reenviando ou retificando. */
  anterior?: EventoEsocial<Entrada>
}

export interface Rascunho<Entrada = object>
  extends Pick<EventoEsocial, 'origem' | 'dependeDe' | 'cancelaContratacao' | 'motivo' | 'proximaTentativaEm'> {
  /** O que distingue este fato dos outros de mesmo código na empresa: "{funcionarioId}_{dia}". */
  fato: string
  entrada: Entrada
  referencia: ReferenciaDoEvento
  rotulo: string
  competencia: string
  /** Numa tabela; sem isto é inclusão, ou alteração se a corrente já tem uma versão aceita. */
  operacao?: OperacaoDeTabela
  /** Retifica o que o governo aceitou, ainda que o código só se retifique a pedido. */
  corrigeOAceito?: boolean
}

export interface TipoDeEvento<Entrada = object> {
  montar(entrada: Entrada, contexto: ContextoDaMontagem): ResultadoDaMontagem
  /** Lê o cadastro de agora, para "gerar", "reenviar" e "retificar". Recusa com `RecusaDoEsocial`. */
  preparar?(pedido: PedidoDeEvento<Entrada>, mesa: MesaDoEsocial): Promise<Rascunho<Entrada>>
  /** Só nasce da sua própria ação: "gerar" o recusa. */
  foraDeGerar?: boolean
  /** Pedido de novo depois de aceito: "retifica" se algo mudou, ou "repete" sempre. Sem isto, só por "retificar". */
  depoisDeAceito?: 'retifica' | 'repete'
  /** Na transação do aceite, em qualquer ambiente: a ficha só muda se o do evento for "producao". */
  aoAceitar?(evento: EventoEsocial<Entrada>, mesa: MesaDoEsocial): Promise<void>
  /** O mesmo, quando é aceita a `exclusao` que o apaga. */
  aoExcluir?(evento: EventoEsocial<Entrada>, mesa: MesaDoEsocial, exclusao: EventoEsocial): Promise<void>
}

/** O que o servidor sabe de um código, achado pelo nome do arquivo: "S-2200.evento.ts". */
export const tipoDeEvento = <Entrada extends object>(tipo: TipoDeEvento<Entrada>): TipoDeEvento<Entrada> => tipo

const TIPOS = new Map(
  Object.entries(import.meta.glob<TipoDeEvento>('/src/esocial/**/*.evento.ts', { import: 'default' })).map(
    ([caminho, carregar]) => [caminho.replace(/^.*\/|\.evento\.ts$/g, ''), carregar],
  ),
)

// Um `import()` repetido custa mais que montar o evento, e a folha pede o tipo milhares de vezes.
const carregados = new Map<string, TipoDeEvento>()

export async function tipoSeHouver(codigo: string): Promise<TipoDeEvento | undefined> {
  const tipo = carregados.get(codigo) ?? (await TIPOS.get(codigo)?.())
  if (tipo) carregados.set(codigo, tipo)
  return tipo
}

export async function tipoDoCodigo(codigo: string): Promise<TipoDeEvento> {
  const tipo = await tipoSeHouver(codigo)
  if (!tipo) throw new RecusaDoEsocial(`Este sistema não monta o evento ${codigo}.`)
  return tipo
}
