import type { Funcionario } from '@/cadastro/tipos'
import type { DadosDaRubrica } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { ehNatureza, NATUREZAS_DO_LANCAMENTO } from '@/folha/lancamentos/naturezas'
import type { TipoDeDesligamento } from '@/folha/rescisao/tiposDeDesligamento'
import type { VerbaDaFolha } from '@/folha/verbas'
import type { TermoDeRescisao, VerbaDoTermo } from '../../eventos/termoDeRescisaoCongelado'
import type { ItemDaRemuneracao } from '../../mes/montarPeriodicos'
import type { VinculoDoEvento } from './identificacao'

export const DIAS_A_FRENTE_DO_DESLIGAMENTO = 10
export const MOTIVO_DO_FALECIMENTO = '10'
export const MOTIVO_DA_TRANSFERENCIA = '11'

export const primeiroDiaDeEnvio = (dtDeslig: Dia): Dia => somarDias(dtDeslig, -DIAS_A_FRENTE_DO_DESLIGAMENTO)

/** Tabela 19. */
const MOTIVOS: Record<TipoDeDesligamento, string> = {
  'justa-causa': '01',
  'sem-justa-causa': '02',
  'experiencia-antecipada-empregador': '03',
  'experiencia-antecipada-empregado': '04',
  'culpa-reciproca': '05',
  'termino-experiencia': '06',
  'pedido-demissao': '07',
  'morte-do-empregado': MOTIVO_DO_FALECIMENTO,
  'rescisao-indireta': '17',
  acordo: '33',
}

const SO_DEPOIS_DA_VOLTA: readonly unknown[] = ['02', '03', '04', '05', '06', '33']

/** O governo recusa, por estes motivos, a saída de quem lá ainda está afastado; pelos outros, aceita-a assim. */
export const saiSoDepoisDaVolta = (mtvDeslig: string | null | undefined): boolean =>
  SO_DEPOIS_DA_VOLTA.includes(mtvDeslig)

/** O último dia que o governo deixa afastado quem sai; nulo se a saída não mexe no afastamento. */
export function vesperaDaSaida({
  desligamentoEm,
  motivoDesligamento,
}: Pick<Funcionario, 'desligamentoEm' | 'motivoDesligamento'>): Dia | null {
  const mtvDeslig = MOTIVOS[motivoDesligamento as TipoDeDesligamento]
  return ehDiaIso(desligamentoEm) && saiSoDepoisDaVolta(mtvDeslig) ? somarDias(desligamentoEm, -1) : null
}

const VERBAS_DO_TERMO: Readonly<Record<string, VerbaDaFolha>> = {
  saldo: 'saldoDeSalario',
  'hora-extra': 'horaExtra',
  noturno: 'adicionalNoturno',
  'ferias-dif': 'diferencaDeFerias',
  faltas: 'descontoFaltas',
  'salario-familia': 'salarioFamilia',
  aviso: 'avisoPrevioIndenizado',
  'art-479': 'indenizacaoDoArt479',
  decimo: 'decimoNaRescisao',
  'ferias-venc': 'feriasVencidas',
  'ferias-venc-terco': 'feriasVencidas',
  'ferias-dobro': 'dobraNaRescisao',
  'ferias-dobro-terco': 'dobraNaRescisao',
  'ferias-prop': 'feriasProporcionais',
  'ferias-prop-terco': 'feriasProporcionais',
  inss: 'inss',
  irrf: 'irrf',
  'inss-13': 'inssDecimo',
  'irrf-13': 'irrfDecimo',
  'decimo-adiant': 'descontoAdiantamentoDecimoAnual',
  'decimo-pago': 'descontoSaldoDoDecimo',
  'ferias-pagas': 'descontoAvulso',
  'aviso-desc': 'descontoDoAviso',
  'art-480': 'indenizacaoDoArt480',
}

function verbaDaFolha({ id }: VerbaDoTermo): VerbaDaFolha | null {
  if (/^desc-\d+$|-resto$/.test(id)) return 'descontoAvulso'
  const natureza = /^lanc-(\w+)-\d+$/.exec(id)?.[1]
  return (ehNatureza(natureza) ? NATUREZAS_DO_LANCAMENTO[natureza].verba : VERBAS_DO_TERMO[id]) ?? null
}

export interface ItemDaRescisao {
  verba: VerbaDaFolha | null
  rotulo: string
  /** Nulos enquanto a empresa não tem rubrica para a verba. */
  codRubr: string | null
  ideTabRubr: string | null
  tpRubr: string | null
  natRubr: string | null
  vrRubrCentavos: number
}

/** O demonstrativo da rescisão, que o S-1210 do mês do pagamento vai citar. */
export interface PagamentoDaRescisao {
  ideDmDev: string
  dtPgto: Dia
  liquidoCentavos: number
  itens: ItemDaRescisao[]
  cnpjEstab: string
  codLotacao: string
  /** No Simples, com a contribuição substituída só em parte. */
  concomitante?: boolean
}

/** Um recibo do mês da saída que não é o do termo: as férias, a 1ª parcela do 13º, a folha que fechou com a pessoa. */
export interface DemonstrativoDoMesDaSaida {
  ideDmDev: string
  /** Nulo nos dias de férias pagos noutro mês. */
  dtPgto: Dia | null
  liquidoCentavos: number
  itens: ItemDaRemuneracao[]
}

export interface EntradaDoDesligamento extends VinculoDoEvento {
  mtvDeslig: string
  dtDeslig: Dia
  dtAvPrv?: Dia | null
  /** Só com aviso indenizado. */
  dtProjFimAPI?: Dia | null
  /** A pensão reduziu o imposto do termo; o FGTS ela só alcança com `pensaoNoFgts`. */
  pagaPensao?: boolean
  pensaoNoFgts?: Pick<TermoDeRescisao, 'pensAlim' | 'percAliment' | 'vrAlimCentavos'>
  pagamento?: PagamentoDaRescisao
  doMes?: DemonstrativoDoMesDaSaida[]
  transferenciaId?: string
  cnpjSucessor?: string
  /** Não vai ao governo: ele ainda não conhece a pessoa, e recusaria a saída dela. */
  semAdmissao?: boolean
}

/** Uma linha por verba da folha: as férias e o terço delas, por exemplo, vão somados. */
export function itensDaRescisao(
  verbas: readonly VerbaDoTermo[],
  rubricaDe: (verba: VerbaDaFolha) => DadosDaRubrica | undefined,
): ItemDaRescisao[] {
  const itens = new Map<string, ItemDaRescisao>()
  for (const doTermo of verbas) {
    const verba = verbaDaFolha(doTermo)
    const { codRubr = null, ideTabRubr = null, tpRubr = null, natRubr = null } = (verba && rubricaDe(verba)) ?? {}
    const chave = verba ?? doTermo.id
    const { rotulo = doTermo.rotulo, vrRubrCentavos: somado = 0 } = itens.get(chave) ?? {}
    itens.set(chave, { verba, rotulo, codRubr, ideTabRubr, tpRubr, natRubr, vrRubrCentavos: somado + doTermo.centavos })
  }
  return [...itens.values()]
}

export const dadosDoTermo = (termo: TermoDeRescisao<{ pensaoCentavos?: number }>) => ({
  mtvDeslig: MOTIVOS[termo.motivo as TipoDeDesligamento],
  dtDeslig: termo.dataDesligamento,
  dtAvPrv: termo.dataDoAviso,
  dtProjFimAPI: termo.dataProjetada,
  pagaPensao: !!termo.calculo.pensaoCentavos,
  ...(termo.pensAlim && {
    pensaoNoFgts: { pensAlim: termo.pensAlim, percAliment: termo.percAliment, vrAlimCentavos: termo.vrAlimCentavos },
  }),
})
