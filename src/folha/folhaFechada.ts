import type { ComLinhas } from '@nuvem/comum/linhas'
import type { Interruptor } from '@/convencoes/regua/chaves'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { ResultadoDaFolha } from './calculo/tipos'
import type { ParteDoPagamento } from './fechamento/partesDoPagamento'
import type { SalarioDesde } from './salario/salarioDaCompetencia'

export interface DiasNoPosto {
  postoId: string
  dias: number
}

export interface LinhaDaFolhaFechada {
  funcionarioId: string
  funcionarioNome: string
  postoNome: string
  postoId: string | null
  /** Quantos dos 30 dias do mês são de cada posto, para quem mudou ou trabalha em vários; `postoId` é um deles. */
  postos?: readonly DiasNoPosto[]
  faltas: number
  /** Os dias que se descontaram: as férias contam-nos também. Ausente sem nenhum. */
  diasDeFalta?: readonly Dia[]
  salarioContratualCentavos?: number
  /** As fechadas há mais tempo só guardam o de cima, que é a média deles. */
  salariosDoMes?: readonly SalarioDesde[]
  /** Os da régua dos sindicatos que contaram na conta; ausente com a chave desligada. */
  interruptores?: readonly Interruptor[]
  r: ResultadoDaFolha
  /** Descontos vêm negativos. */
  memoria: { rotulo: string; centavos: number }[]
}

export interface RessalvaDaFolha {
  chave: string
  texto: string
  quantos: number
}

export interface EntradaDoHistoricoDaFolha {
  tipo: 'fechada' | 'reaberta'
  em: string
  por: string
  motivo: string | null
  pessoas: number | null
  liquidoCentavos: number | null
  funcionarioId?: string
  pessoa?: string
}

/** O dia, e a sequência do ambiente e a da plataforma antes da primeira leitura. */
export interface LeituraDaConta {
  dia: Dia
  seq: number
  seqDaPlataforma: number
}

/** Um documento de `folhas_fechadas`: o fechamento de um mês, de uma empresa ou de todas, sem as linhas. */
export interface CabecalhoDaFolha {
  id: string
  competencia: Mes
  empresaId: string | null
  fechadaEm: string
  fechadaPor: string
  pagamentoEm: Dia | null
  /** O primeiro dia do pagamento, da que já se tinha pago quando se reabriu: o novo pode ser outro. */
  pagaDesde?: Dia
  /** O último dia em que alguém recebeu o que faltava, da que se fechou de novo depois de paga. */
  pagaAte?: Dia
  /** O que não se pagou em `pagamentoEm`: da que se reabriu depois de paga, só o resto é desse dia. */
  pagoNoutrosDias?: readonly ParteDoPagamento[]
  pagamentoInformadoEm?: string
  pagamentoInformadoPor?: string
  totalLiquidoCentavos: number
  totalCustoCentavos: number
  /** Desde quando custa o que custa a cada posto: a que se reabriu e fechou igual não muda as contas a pagar. */
  custaDesde?: string
  ressalvas: RessalvaDaFolha[]
  /** Fechada antes do fim do mês: o último dia contado para extras, noturno e faltas. */
  apuradoAte?: Dia | null
  antecipada?: { motivo: string; por: string; em: string } | null
  /** De quando eram os registros da conta; nulo quando alguém ficou com a linha antiga. */
  leituraDaConta?: LeituraDaConta | null
  /** O mês inteiro foi reaberto. */
  reabertaEm?: string | null
  reabertaPor?: string | null
  reaberturaMotivo?: string | null
  historico?: EntradaDoHistoricoDaFolha[]
  pessoasReabertas?: string[]
  ultimaReaberturaPessoal?: { funcionarioId: string; nome: string; em: string; por: string; motivo: string }
  /** Só em quem leu o cabeçalho sozinho. */
  linhasGuardadas?: { versao: string; total: number }
}

export interface FolhaFechada extends CabecalhoDaFolha {
  linhas: LinhaDaFolhaFechada[]
}

/** Coleção `folhas_fechadas_versoes`: o que foi pago, guardado antes de uma reabertura o substituir. */
export interface VersaoDaFolhaFechada
  extends Pick<
    FolhaFechada,
    | 'id'
    | 'competencia'
    | 'empresaId'
    | 'fechadaEm'
    | 'fechadaPor'
    | 'pagamentoEm'
    | 'pagoNoutrosDias'
    | 'linhas'
    | 'totalLiquidoCentavos'
    | 'totalCustoCentavos'
  > {
  reabertaEm: string
  reabertaPor: string
  reaberturaMotivo: string
  guardadaEm: string
  guardadaPor: string
}

/** O que fica à vista em cada linha guardada da folha: acha-se por pessoa e por mês, e vale o limite por empresa. */
export const procuraDaLinha = (
  { funcionarioId }: { funcionarioId: string },
  { competencia, empresaId }: { competencia: Mes; empresaId: string | null },
) => ({ funcionarioId, competencia, empresaId })

/** Fechada em zeros, de quem recebeu e afinal não tinha contrato no mês: não diz dele mais do que o que se pagou. */
export const soDizOQueSePagou = ({ r }: Pick<LinhaDaFolhaFechada, 'r'>): boolean => r.avosDeVinculo === 0

export const cobrouODecimo = ({ lancamentos }: ResultadoDaFolha): boolean =>
  !!lancamentos?.some(({ natureza }) => natureza === 'descontoSaldoDoDecimo')

export const FOLHA_COM_LINHAS: ComLinhas<Omit<FolhaFechada, 'id'>, 'linhas'> = {
  colecao: 'folhas_fechadas',
  linhas: 'folhas_fechadas_linhas',
  campo: 'linhas',
  procura: (linha, folha) => ({
    ...procuraDaLinha(linha, folha),
    deixouDesconto: linha.r.descontoAdiado > 0,
    cobrouDecimo: cobrouODecimo(linha.r),
    pagaComAAnterior: !!linha.r.pagaComAAnterior,
  }),
}

export const VERSAO_COM_LINHAS: ComLinhas<Omit<VersaoDaFolhaFechada, 'id'>, 'linhas'> = {
  colecao: 'folhas_fechadas_versoes',
  linhas: 'folhas_fechadas_versoes_linhas',
  campo: 'linhas',
  procura: procuraDaLinha,
}

export type CorpoDaFolha = Omit<FolhaFechada, 'id'>

type Fechamento = Pick<CabecalhoDaFolha, 'id' | 'reabertaEm'>
type ComGenteReaberta = Pick<CabecalhoDaFolha, 'reabertaEm' | 'pessoasReabertas'>

export const idDaFolhaFechada = (competencia: Mes, empresaId?: string | null): string =>
  empresaId?.trim() ? `${competencia}__${empresaId.trim()}` : competencia

export function partesDoIdDaFolha(id: string): { competencia: Mes; empresaId: string | null } {
  const [competencia = '', ...resto] = id.split('__')
  return { competencia, empresaId: resto.join('__') || null }
}

/** Quantas linhas tem o fechamento, lido inteiro ou só pelo cabeçalho. */
export const pessoasDaFolha = (fechada: Partial<Pick<FolhaFechada, 'linhas' | 'linhasGuardadas'>>): number | null =>
  fechada.linhas?.length ?? fechada.linhasGuardadas?.total ?? null

// Cada pessoa da folha de um mês pergunta pela sua linha na do anterior: com milhares, procurá-la seriam milhões de comparações.
const linhasPorPessoa = new WeakMap<readonly LinhaDaFolhaFechada[], ReadonlyMap<string, LinhaDaFolhaFechada>>()

export function linhaDaPessoa(
  fechada: Pick<FolhaFechada, 'linhas'> | null | undefined,
  funcionarioId: string,
): LinhaDaFolhaFechada | undefined {
  if (!fechada) return undefined
  const { linhas } = fechada
  const porPessoa = linhasPorPessoa.get(linhas) ?? new Map(linhas.map(linha => [linha.funcionarioId, linha]))
  linhasPorPessoa.set(linhas, porPessoa)
  return porPessoa.get(funcionarioId)
}

/** O fechamento que vale para a empresa no mês: o dela, ou o de todas. */
export function folhaFechadaVigente<F extends Fechamento>(
  fechadas: readonly F[],
  competencia: Mes,
  empresaId?: string | null,
): F | null {
  const vigente = (id: string) => fechadas.find(fechada => fechada.id === id && !fechada.reabertaEm)
  return vigente(idDaFolhaFechada(competencia, empresaId)) ?? vigente(competencia) ?? null
}

const todasAsEmpresasFechadas = (
  fechadas: readonly Fechamento[],
  competencia: Mes,
  empresas: readonly string[],
): boolean => (empresas.length ? empresas : [null]).every(id => folhaFechadaVigente(fechadas, competencia, id))

interface MesNaTela<F> {
  fechadas: readonly F[]
  competencia: Mes
  empresaSelecionada?: string | null
  empresasComGente: readonly (string | null | undefined)[]
}

/** Os fechamentos que cobrem todo mundo que está na tela; nenhum, enquanto falta fechar alguma empresa. */
export function fechamentosDaCompetencia<F extends Fechamento>(mes: MesNaTela<F>): F[] {
  const { fechadas, competencia, empresaSelecionada, empresasComGente } = mes
  const pedidas = empresaSelecionada?.trim() ? [empresaSelecionada] : empresasComGente
  const empresas = [...new Set(pedidas.flatMap(id => id?.trim() || []))]
  if (!todasAsEmpresasFechadas(fechadas, competencia, empresas)) return []
  return [
    ...new Set(
      (empresas.length ? empresas : [null]).flatMap(id => folhaFechadaVigente(fechadas, competencia, id) ?? []),
    ),
  ]
}

export const pessoasReabertasDaFolha = (fechada: ComGenteReaberta | null | undefined): string[] => [
  ...new Set(fechada?.pessoasReabertas?.filter(id => id.trim())),
]

export const pessoaReabertaNaFolha = (fechada: ComGenteReaberta | null | undefined, funcionarioId: string): boolean =>
  !fechada?.reabertaEm && pessoasReabertasDaFolha(fechada).includes(funcionarioId)
