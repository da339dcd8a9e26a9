import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { mesAnoDaAgenda } from '@/data/base/agenda'
import { type Dia, ehDiaIso, type Mes, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { Beneficio } from './compraDeBeneficio'

export const ROTULOS_DOS_BENEFICIOS: Readonly<Record<Beneficio, string>> = {
  VT: 'Vale-transporte',
  VR: 'Vale-refeição',
  VA: 'Vale-alimentação',
}

const ESTADOS_DO_PEDIDO = {
  rascunho: { rotulo: 'Rascunho', tom: 'neutro' },
  conferencia: { rotulo: 'Em conferência', tom: 'atencao' },
  aprovado: { rotulo: 'Aprovado', tom: 'info' },
  enviado: { rotulo: 'Enviado', tom: 'info' },
  creditado: { rotulo: 'Creditado', tom: 'ok' },
  conciliado: { rotulo: 'Creditado', tom: 'ok' },
  encerrado: { rotulo: 'Encerrado', tom: 'neutro' },
  cancelado: { rotulo: 'Cancelado', tom: 'grave' },
} as const satisfies Record<string, { rotulo: string; tom: Tom }>

export type EstadoDoPedido = keyof typeof ESTADOS_DO_PEDIDO

/** Coleção `beneficios_pedidos`: a compra de um mês de um benefício, de uma operadora, para gente de uma empresa. */
export interface PedidoBeneficio {
  id: string
  chave: string
  /** 1 no primeiro da chave; os outros são complementares. */
  sequencia: number
  competencia: Mes
  empresaId: string
  empresaNome: string
  beneficio: Beneficio
  operadora: string
  operadoraNome: string
  estado: EstadoDoPedido
  emAprovacao: boolean
  pessoasIds: string[]
  /** O valor de cada pessoa, em centavos; vazio até as linhas serem conferidas. */
  calculados: Record<string, number>
  /** O que cada pessoa receberia pelo mês inteiro. */
  integral?: Record<string, number>
  linhasVersao?: number
  totais: { pessoas: number; totalCentavos: number; taxaCentavos?: number }
  datas?: { pagarAte?: Dia }
  formaPagamento?: string
  envio?: { vencimento?: Dia; formaPagamento?: string; numeroOperadora?: string }
  /** Como ficou a conta a pagar, e a assinatura que o pedido tinha quando ela foi gravada. */
  contaAPagar?: { assinatura: string; situacao: string; fonte?: boolean }
  /** Os dias a que cada pessoa tem direito no mês. */
  direito?: Record<string, { dias?: number }>
  /** Quem teve a linha mudada à mão. */
  ajustados?: string[]
  acertos?: { funcionarioId: string; centavos: number }[]
  avulso?: { motivo: string; de: Dia; ate: Dia; observacao: string | null }
  demo?: boolean
}

export const estadoNaTela = ({
  estado,
  emAprovacao,
}: Pick<PedidoBeneficio, 'estado' | 'emAprovacao'>): { rotulo: string; tom: Tom } =>
  emAprovacao
    ? { rotulo: 'Aguardando aprovação', tom: 'atencao' }
    : (ESTADOS_DO_PEDIDO[estado] ?? { rotulo: estado, tom: 'neutro' })

const PAGOS: ReadonlySet<EstadoDoPedido> = new Set(['aprovado', 'enviado', 'creditado', 'conciliado', 'encerrado'])
/** Antes de aprovado, o pedido ainda não é de ninguém. */
export const pedidoPaga = ({ estado }: Pick<PedidoBeneficio, 'estado'>): boolean => PAGOS.has(estado)
const emAndamento = ({ estado }: PedidoBeneficio): boolean => estado === 'rascunho' || estado === 'conferencia'

export interface PedidoDaPessoa {
  pedidoId: string
  competencia: Mes
  beneficio: Beneficio
  operadoraNome: string
  avulso: boolean
  dias: number | null
  ajustado: boolean
  acertoCentavos: number
  empresaNome: string
  estado: EstadoDoPedido
  emAprovacao: boolean
  valorCentavos: number
  /** Soma na conta da pessoa. */
  conta: boolean
  /** "cabecalho": o pedido não guarda o valor de cada um, e este é a parte dela no total. */
  fonte: 'linhas' | 'cabecalho'
  variacao: string | null
  emAndamento: boolean
}

const ORDEM: readonly Beneficio[] = ['VT', 'VR', 'VA']

function valorDaPessoa(
  { calculados, totais }: PedidoBeneficio,
  id: string,
): Pick<PedidoDaPessoa, 'valorCentavos' | 'fonte'> {
  const proprio = calculados[id]
  return proprio === undefined
    ? { valorCentavos: Math.round(totais.totalCentavos / Math.max(1, totais.pessoas)), fonte: 'cabecalho' }
    : { valorCentavos: proprio, fonte: 'linhas' }
}

export const comSinal = (centavos: number): string =>
  `${centavos < 0 ? '−' : '+'}${formatarCentavos(Math.abs(centavos))}`

/** Os pedidos em que a pessoa está, do mês mais novo para o mais antigo. */
export function pedidosDaPessoa(pedidos: readonly PedidoBeneficio[], funcionarioId: string): PedidoDaPessoa[] {
  const linhas = pedidos
    .filter(({ pessoasIds }) => pessoasIds.includes(funcionarioId))
    .map(
      (pedido): PedidoDaPessoa => ({
        pedidoId: pedido.id,
        competencia: pedido.competencia,
        beneficio: pedido.beneficio,
        operadoraNome: pedido.operadoraNome || 'sem fornecedora',
        avulso: pedido.avulso !== undefined,
        dias: pedido.direito?.[funcionarioId]?.dias ?? null,
        ajustado: pedido.ajustados?.includes(funcionarioId) ?? false,
        acertoCentavos: (pedido.acertos ?? [])
          .filter(acerto => acerto.funcionarioId === funcionarioId)
          .reduce((soma, { centavos }) => soma + centavos, 0),
        empresaNome: pedido.empresaNome,
        estado: pedido.estado,
        emAprovacao: pedido.emAprovacao,
        conta: pedidoPaga(pedido),
        emAndamento: emAndamento(pedido),
        variacao: null,
        ...valorDaPessoa(pedido, funcionarioId),
      }),
    )
    .sort(
      (a, b) => b.competencia.localeCompare(a.competencia) || ORDEM.indexOf(a.beneficio) - ORDEM.indexOf(b.beneficio),
    )
  return linhas.map(linha => ({ ...linha, variacao: textoDaVariacao(linha, linhas) }))
}

function textoDaVariacao(linha: PedidoDaPessoa, todas: readonly PedidoDaPessoa[]): string | null {
  if (linha.avulso) return null
  const anterior = todas.find(
    outra =>
      !outra.avulso &&
      outra.conta &&
      outra.beneficio === linha.beneficio &&
      outra.operadoraNome === linha.operadoraNome &&
      outra.competencia === mesAnterior(linha.competencia),
  )
  if (!anterior) return null
  const diferenca = linha.valorCentavos - anterior.valorCentavos
  const mes = mesAnoDaAgenda(anterior.competencia)
  return diferenca ? `${comSinal(diferenca)} sobre ${mes}` : `igual a ${mes}`
}

export interface ComparacaoComOMes {
  /** Nulo sem mês anterior. */
  texto: string | null
  dif: number | null
  rotulo: string
}

/** O total do último mês pago da pessoa contra o do mês anterior. */
export function compararUltimoMes(linhas: readonly PedidoDaPessoa[]): ComparacaoComOMes | null {
  const contam = linhas.filter(({ conta }) => conta)
  const ultimo = contam[0]?.competencia
  if (!ultimo) return null
  const total = (mes: Mes) =>
    contam.filter(({ competencia }) => competencia === mes).reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  const anterior = mesAnterior(ultimo)
  const temAnterior = contam.some(({ competencia }) => competencia === anterior)
  return {
    texto: temAnterior ? formatarCentavos(total(ultimo)) : null,
    dif: temAnterior ? total(ultimo) - total(anterior) : null,
    rotulo: `em ${mesAnoDaAgenda(ultimo)}, contra ${mesAnoDaAgenda(anterior)}`,
  }
}

export interface PedidoAvulso {
  ids: string[]
  motivo?: 'admissao' | 'reajuste' | 'correcao' | 'outro'
  de?: Dia
  ate?: Dia
}

/** O endereço que abre o formulário do pedido avulso já preenchido. */
export function linkDoPedidoAvulso({ ids, motivo, de, ate }: PedidoAvulso): string {
  const parametros = new URLSearchParams({ avulso: '1' })
  if (ids.length) parametros.set('pessoas', ids.join(','))
  if (motivo) parametros.set('motivo', motivo)
  if (ehDiaIso(de)) parametros.set('de', de)
  if (ehDiaIso(ate)) parametros.set('ate', ate)
  return `/app/beneficios-pedidos?${parametros}`
}

/** Da admissão até o fim do mês. */
export const pedidoAvulsoDaAdmissao = (funcionarioId: string, admissao: Dia): PedidoAvulso => ({
  ids: [funcionarioId],
  motivo: 'admissao',
  de: admissao,
  ate: ehDiaIso(admissao) ? ultimoDiaDoMes(admissao.slice(0, 7)) : '',
})

type Admitido = Pick<Funcionario, 'admissao' | 'usaVT' | 'usaVR' | 'usaVA' | 'vinculo' | 'tipoJornada'>

/** Quem entrou neste mês ou no anterior: o pedido do mês pode ter saído sem a pessoa. */
export const admissaoRecenteComBeneficio = (pessoa: Admitido, hoje: Dia): boolean =>
  ehDiaIso(pessoa.admissao) &&
  (pessoa.usaVT || pessoa.usaVR || pessoa.usaVA) === true &&
  !ehFreelancer(pessoa) &&
  pessoa.admissao.slice(0, 7) >= mesAnterior(hoje.slice(0, 7))
