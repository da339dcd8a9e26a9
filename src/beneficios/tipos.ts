import type { ChaveDaCategoria } from '@/cadastro/cargos/categorias'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { ComPassado } from '@/data/passado/passado'

export type UnidadeDoVale = 'dia' | 'mes'
export type TipoDeVale = 'VR' | 'VA'

export type BaseDoDesconto = 'salario' | 'usado' | 'recarga' | 'fixo' | 'nenhum'

/** Quanto da pessoa se desconta por um benefício. */
export interface RegraDeDesconto {
  base: BaseDoDesconto
  pct?: number | null
  fixoCentavos?: number | null
}

/** Como cada dia dá ou não o vale, com as mesmas regras que uma convenção pode ter. */
export interface RegrasDoPerfil {
  jornadaMinimaMin?: number | null
  valeExtraAcimaDeMin?: number | null
  valeExtraToleranciaMin?: number | null
  refeitorioDispensa?: boolean
  reservaLiberadaSemVale?: boolean
  vaMensalProporcional?: boolean
}

export type TipoDeOutroBeneficio = 'cesta' | 'creche' | 'combustivel' | 'saude' | 'odonto' | 'seguro' | 'outro'

/** Um benefício do perfil além do transporte e da alimentação. */
export interface OutroBeneficio {
  id: string
  tipo: TipoDeOutroBeneficio
  nome: string
  desde: Mes
  ate: Mes | null
  valorCentavos: number
  desconto: { modo: 'nenhum' } | { modo: 'pct'; pct: number } | { modo: 'fixo'; centavos: number } | null
  /** Só de quem aderiu na ficha. */
  porAdesao: boolean
  /** Pelos trigésimos do mês em que havia vínculo. */
  proporcional: boolean
  origem: { tipo: string; [mais: string]: unknown } | null
  fornecedor: { nome?: string; [mais: string]: unknown } | null
}

/** O que um perfil vale; muda de um mês em diante, e os meses de antes guardam o que valiam. */
export interface ValoresDoPerfil {
  vtUnidade?: UnidadeDoVale
  vrUnidade?: UnidadeDoVale
  vtDesconto?: RegraDeDesconto
  vrDesconto?: RegraDeDesconto
  vaDesconto?: RegraDeDesconto
  vtValorDiaCentavos?: number
  vrValorDiaCentavos?: number
  /** Para estimar, quando a escala não diz os dias. */
  diasMes?: number
  vrCoparticipacaoPct?: number
  vaValorCentavos?: number
  /** Ausente, o VA é por mês. */
  vaUnidade?: UnidadeDoVale
  vaCoparticipacaoPct?: number
  regras?: RegrasDoPerfil
  outros?: OutroBeneficio[]
}

export type VersaoDoPerfil = { [C in keyof ValoresDoPerfil]?: ValoresDoPerfil[C] | null } & {
  de?: Mes
  ate: Mes
  por?: string | null
  em?: string
}

/** Um perfil de benefícios, em `config/dp.perfis`: o que a pessoa recebe quando nenhuma convenção decide. */
export interface PerfilBeneficio extends ValoresDoPerfil {
  id: string
  nome: string
  /** As funções a que serve. */
  cargos?: string[]
  arquivado?: boolean
  vigenteDe?: Mes
  anteriores?: VersaoDoPerfil[]
}

/** Uma linha do posto que pede um perfil para quem trabalha nele. */
export interface LinhaDePerfilDoPosto {
  id?: string
  /** Vazia, vale para todas. */
  funcao?: string | null
  perfilId: string
  motivo: 'contrato' | 'liberalidade'
  referencia?: string | null
  vigenteDe: Dia
  vigenteAte?: Dia | null
}

/** O que um posto paga acima do que a convenção manda. */
export interface ValorAcimaDaConvencao {
  id?: string
  categoria: ChaveDaCategoria
  tipo: TipoDeVale
  valorCentavos: number
  motivo: 'contrato' | 'liberalidade'
  referencia?: string | null
  vigenteDe: Dia
  vigenteAte?: Dia | null
}

export type MotivoDeAusencia =
  | 'falta'
  | 'atestado'
  | 'acidente'
  | 'ferias'
  | 'maternidade'
  | 'afastamento-inss'
  | 'licenca'
  | 'licenca-nao-remunerada'
  | 'suspensao'
  | 'remoto'

/** Que vales o dia ainda dá. Sem `va`, o VA segue o VR. */
export interface TratamentoDeAusencia {
  vt: boolean
  vr: boolean
  va?: boolean
  porque: string
}

/** Verdadeiro não desconta, falso desconta, ausente herda. */
export interface ExcecaoDeAusencia {
  motivos: Partial<Record<MotivoDeAusencia, { vt?: boolean; vr?: boolean; va?: boolean }>>
  clausula?: string | null
}

/** Até que dia do mês a convenção quer o crédito no cartão. */
export interface CreditoDoBeneficio {
  dias: number[]
  texto: string
  clausula: string
}

/** Cada `…Clausula` vazia cita a `clausula` do valor. */
export interface RegraBeneficio {
  id: string
  tipo: TipoDeVale
  nome: string
  valorCentavos: number
  unidade: 'plantao' | 'dia' | 'mes'
  clausula: string
  /** Um dia de até tantos minutos não dá o vale. */
  jornadaMinimaMin?: number | null
  jornadaMinimaClausula?: string | null
  /** Um dia mais longo dá um vale a mais. */
  valeExtraAcimaDeMin?: number | null
  valeExtraClausula?: string | null
  valeExtraToleranciaMin?: number | null
  valeExtraToleranciaClausula?: string | null
  refeitorioDoTomador?: 'dispensa' | 'naoDispensa' | null
  refeitorioClausula?: string | null
  reservaLiberadaSemVale?: boolean
  reservaLiberadaClausula?: string | null
  admitidosAPartirDe?: Dia | null
  admitidosClausula?: string | null
  tempoParcialIntegral?: boolean
  tempoParcialClausula?: string | null
  valorMaiorClausula?: string | null
  credito?: CreditoDoBeneficio | null
  desconto?: {
    modo: 'fixo' | 'ate'
    percentual: number
    aplicadoPct?: number | null
    arredondamento: 'comercial' | 'paraBaixo'
    clausula: string
  } | null
}

interface QuemEQuando {
  por?: string | null
  porNome?: string | null
  em: string
}

export interface ProcedenciaDoCampo extends QuemEQuando {
  origem: 'semente' | 'pdf' | 'tabela' | 'manual'
  detalhe?: string | null
}

export interface EventoDaPolitica extends QuemEQuando {
  acao: 'criada' | 'importada' | 'editada' | 'nova-vigencia' | 'substituida' | 'ativada' | 'acordo-criado'
  detalhe?: string | null
}

/** Uma leitura das cláusulas de benefício de uma convenção ou de um acordo, em `config/dp.politicasBeneficio`. */
export interface PoliticaBeneficio {
  id: string
  nome: string
  /** Ausente é convenção. */
  instrumento?: 'CCT' | 'ACT'
  categoria: ChaveDaCategoria
  convencaoId?: string | null
  registro?: string | null
  sindicatoLaboral?: string | null
  sindicatoPatronal?: string | null
  uf: string
  /** Vazia, o estado inteiro. */
  municipios: string[]
  empresaIds?: string[]
  vigenteDe: Dia
  vigenteAte: Dia | null
  situacao: 'rascunho' | 'ativa'
  origem?: 'tabela' | 'pdf' | 'manual'
  alimentacao: RegraBeneficio[]
  vt?: {
    descontoPct: number
    base?: 'salarioBase'
    arredondamentoTeto?: 'paraBaixo' | 'comercial'
    clausula: string
    credito?: CreditoDoBeneficio | null
  } | null
  tratamento?: Partial<Record<MotivoDeAusencia, TratamentoDeAusencia>>
  /** Falso até alguém conferir com o contador como se arredonda o desconto. */
  arredondamentoConfirmado?: boolean
  observacoes?: string[]
  substitui?: string | null
  substituidaPor?: { id: string; aPartirDe: Dia } | null
  /** De onde veio cada valor, pelo caminho do campo. */
  procedencia?: Record<string, ProcedenciaDoCampo>
  /** Só cresce. */
  historico?: EventoDaPolitica[]
}

export type ModoDeTransporte = 'onibus' | 'metro' | 'trem' | 'barca' | 'vlt' | 'brt'

export interface LugarDaTarifa {
  uf: string
  municipio?: string
  escopo: 'municipal' | 'intermunicipal'
}

/** Uma linha da tabela de tarifas do DP, em `config/dp.tarifasVT`. */
export interface TarifaVt extends ComPassado {
  id: string
  nome: string
  modo: ModoDeTransporte
  /** Zero: ainda sem valor. */
  valorCentavos: number
  linhas?: string[]
  /** O cartão em que se paga, quando a empresa o diz; vale mais que o mapa do sistema. */
  sistema?: string | null
  abrangencia?: LugarDaTarifa | null
  atualizaPeloFeed?: boolean
  conferidoEm?: Dia
}

/** O que a operadora de um cartão cobra sobre a recarga, em `config/dp.taxasDasOperadorasVT`. */
export interface TaxaDatada {
  id: string
  sistema: string
  desde: Dia
  ate?: Dia | null
  pct: number
  condicao: string
  fonte: string
  fonteUrl?: string | null
}

/** Várias conduções por um preço só, em `config/dp.integracoesVT`. */
export interface IntegracaoVt {
  id: string
  nome: string
  tarifaIds: string[]
  /** Quantas conduções a viagem integrada junta. */
  conducoes: number
  tetoCentavos: number
  exigeTarifaId?: string | null
  exigeCadastro?: boolean
  /** Do Bilhete Único Intermunicipal: pede cadastro e tem limite de renda. */
  programa?: 'bui' | null
  sistema?: string | null
}
