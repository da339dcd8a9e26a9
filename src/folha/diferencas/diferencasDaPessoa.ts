import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { chavesDe } from '@/data/empresa/chavesDe'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { soma, somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { GANHOS_DA_CONTA, type GanhoDaConta, SEGUEM_OS_DIAS, type SegueOsDias } from '../calculo/ganhosDaConta'
import {
  adicionalDeRiscoLancado,
  adicionalDeRiscoNaConta,
  basesDoInssEDoFgts,
  descontoAnteriorPedido,
  pensaoDescontada,
  pensaoPedida,
} from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import { horasDosLancamentos } from '../lancamentos/lancamentosDoMes'
import { NATUREZAS_DO_LANCAMENTO, type NaturezaDoLancamento } from '../lancamentos/naturezas'
import type { RegraDoAfastamento } from '../parametros/mesJaPago'
import type { Rescisao } from '../rescisao/rescisaoConfirmada'
import { emAvos } from '../salario/avosDoMes'
import { ACERTE_O_A_MAO, comoReabrir } from './comoReabrir'
import { devolveImposto, NA_DECLARACAO, NO_AJUSTE_ANUAL } from './devolucaoDoImposto'
import { semAsFaltasQueEramFerias } from './faltasQueEramFerias'
import { type MudancaDeAfastamento, mudancaDeAfastamento, pelosDias } from './mudancaDeAfastamento'
import type { CausaApurada, DiferencasDaPessoa, OutraDiferenca, PropostaDeDiferenca } from './tipos'

type Valor = { [C in keyof ResultadoDaFolha]-?: ResultadoDaFolha[C] extends number ? C : never }[keyof ResultadoDaFolha]
type Par = { paga: NaturezaDoLancamento; devolve: NaturezaDoLancamento }
type Item = Par & { chave: string; campo: Valor; sinal: 1 | -1; rotulo: string }

const item = (chave: string, campo: Valor, rotulo: string, paga: Par['paga'], devolve: Par['devolve']): Item => ({
  chave,
  campo,
  sinal: chave === 'faltas' ? -1 : 1,
  rotulo,
  paga,
  devolve,
})

const ITENS_DE_DIFERENCA: readonly Item[] = [
  item('faltas', 'descontoFaltas', 'Faltas', 'estornoFaltasAnteriores', 'faltasAnteriores'),
  item('horaExtra', 'horaExtra', 'Hora extra', 'horaExtraAnterior', 'estornoHoraExtraAnterior'),
  item('dsr', 'dsrHoraExtra', 'Parcela de descanso semanal', 'dsrAnterior', 'estornoDsrAnterior'),
  item('noturno', 'adicionalNoturno', 'Parcela de adicional noturno', 'noturnoAnterior', 'estornoNoturnoAnterior'),
]

const DO_AFASTAMENTO: Par = { paga: 'estornoAfastamentoAnterior', devolve: 'afastamentoAnterior' }

/** Os impostos ficam de fora: acompanham o acerto, na folha em que ele entra. Dos vales, só se devolve o que se descontou a mais. */
const ITENS_INFORMATIVOS: Record<
  Exclude<GanhoDaConta, (typeof PELA_HORA)[number]> | SegueOsDias | 'salarioFamilia',
  string
> = {
  salarioBase: 'Salário',
  periculosidade: 'Periculosidade',
  insalubridade: 'Insalubridade',
  gratificacao: 'Gratificação',
  diferencaDeFerias: 'Diferença de férias',
  salarioFamilia: 'Salário-família',
}

export interface JaLancado {
  natureza: NaturezaDoLancamento
  valorCentavos: number
  origem?: string
  /** O que se cancela para ele deixar de valer; ausente, o dinheiro já saiu. */
  cancelaSe?: string
  /** O termo confirmado que o leva, ainda que depois se tenha cancelado. */
  noTermo?: Rescisao
}

export interface Comparacao {
  competencia: Mes
  linha: LinhaDaFolhaFechada
  /** O mesmo mês refeito hoje com o salário que foi pago; nulo se a pessoa saiu da conta. */
  agora: {
    r: ResultadoDaFolha
    faltas: number
    apuracao?: { diasDeFalta: readonly Dia[] }
    noturno?: { minutosRelogio: number }
    adicionalMudouNoMes?: boolean
    insalubridadeInteira?: number
  } | null
  lancados: readonly JaLancado[]
  causas: readonly CausaApurada[]
  /** O imposto devolvido à mão, dito de outro mês do ano. */
  devolvidoNoutroMesCentavos?: number
  salarioDeHoje?: boolean
  /** O mês refeito com o salário que hoje se dá por certo para ele; `semData`, se nenhuma mudança de contrato o diz. */
  pelaVigencia?: { r: ResultadoDaFolha; de?: number | null; para?: number | null; semData?: boolean } | null
  afastamento?: RegraDoAfastamento
  /** O imposto retido por um pagamento do mesmo mês que depois se desfez; negativo, o que por ele se deixou de reter. */
  irrfAMaisCentavos?: number
  /** O imposto com os dependentes e a pensão que a ficha hoje diz do mês, e por que a folha não o devolve sozinha, se não o faz. */
  irrfPelaFicha?: { centavos: number; aMao?: string } | null
  /** O imposto do mês já não se devolve por uma folha. */
  irrfDeOutroAno?: boolean
  /** A pensão que a ficha diz do mês. */
  pensaoCentavos?: number
}

export const MENOS_DO_QUE_ISTO_NAO_SE_ACERTA = 1_00

type Achado = Partial<Pick<DiferencasDaPessoa, 'propostas' | 'outras' | 'afastamento'>> & { ja: number }
type Conta = Comparacao & { agora: NonNullable<Comparacao['agora']>; mes: string }

const ler = (r: ResultadoDaFolha, campo: Valor): number => Math.round(r[campo]) || 0
export const ehDiferenca = ({ origem }: Pick<JaLancado, 'origem'>) => !origem || origem === 'diferenca'

const lancadoEm = ({ lancados }: Conta, natureza: NaturezaDoLancamento) =>
  soma(lancados.filter(l => ehDiferenca(l) && l.natureza === natureza).map(l => l.valorCentavos || 0))

const digitadoEm = ({ lancados }: Conta, natureza: NaturezaDoLancamento) =>
  soma(lancados.filter(l => !ehDiferenca(l) && l.natureza === natureza).map(l => l.valorCentavos || 0))

/** O que ainda se pode cancelar do que se lançou a mais. */
const aCancelar = ({ lancados }: Conta, natureza: NaturezaDoLancamento): string =>
  [...new Set(lancados.flatMap(l => (ehDiferenca(l) && l.natureza === natureza && l.cancelaSe) || []))].join(' e ')

const saldoDoPar = (conta: Conta, { paga, devolve }: Par) => lancadoEm(conta, paga) - lancadoEm(conta, devolve)

const proposta = ({ paga, devolve }: Par, falta: number, motivo: string): PropostaDeDiferenca => ({
  natureza: falta > 0 ? paga : devolve,
  valorCentavos: Math.abs(falta),
  motivo,
})

function motivoDasFaltas({ linha, agora, mes }: Conta, ja: number, falta: number): string {
  const faltas = agora.faltas - linha.faltas
  if (ja) return `acerto da diferença de faltas já lançada (${mes})`
  // Com o dia a valer mais, menos faltas podem descontar mais.
  if (!faltas || faltas > 0 === falta > 0) return `faltas de ${mes} recalculadas depois do fechamento`
  return `${Math.abs(faltas)} falta(s) a ${faltas > 0 ? 'mais' : 'menos'} em ${mes}, depois do fechamento`
}

function doItem(conta: Conta, item: Item): Achado {
  const ja = saldoDoPar(conta, item)
  const falta = item.sinal * (ler(conta.agora.r, item.campo) - ler(conta.linha.r, item.campo)) - ja
  const motivo =
    item.chave === 'faltas'
      ? motivoDasFaltas(conta, ja, falta)
      : `${item.rotulo.toLowerCase()} de ${conta.mes} ${falta > 0 ? 'a pagar' : 'paga a mais'}, apurada depois do fechamento`
  return { ja, propostas: falta ? [proposta(item, falta, motivo)] : [] }
}

/** O que se paga por hora com o adicional dentro. */
const PELA_HORA = ['horaExtra', 'dsrHoraExtra', 'adicionalNoturno'] as const

const doValor = (quais: string, para: number): OutraDiferenca[] =>
  para ? [{ rotulo: `${quais}: acerte-as com ele`, de: 0, para, porDecidir: true }] : []

/** As mesmas horas valem menos sem o adicional. As que valem mais pagam-se já. */
function horasComoSePagaram({ linha, agora }: Conta): Pick<ResultadoDaFolha, (typeof PELA_HORA)[number]> {
  const vezes = Math.max(1, linha.r.remuneracaoMensal / (agora.r.remuneracaoMensal || Infinity))
  const [horaExtra, dsrHoraExtra, adicionalNoturno] = PELA_HORA.map(campo => {
    const valor = Math.round(agora.r[campo] * vezes)
    return vezes > 1 && Math.abs(valor - linha.r[campo]) < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA ? linha.r[campo] : valor
  }) as [number, number, number]
  return { horaExtra, dsrHoraExtra, adicionalNoturno }
}

/**
 * Um adicional registrado, ou tirado, depois do pagamento muda também o valor de cada falta e de cada hora. Enquanto ninguém decide o
 * adicional, valem o que valiam: descontá-las por ele seria cobrar um dinheiro que não se pagou, ou que ninguém disse que se cobrasse.
 */
function comoSePagou(conta: Conta, aparte: readonly OutraDiferenca[]): { conta: Conta; outras: OutraDiferenca[] } {
  const { linha, agora } = conta
  const mudou = (campo: Valor) => ler(linha.r, campo) !== ler(agora.r, campo)
  const soOAdicional = !mudou('avosPagos') && SEGUEM_OS_DIAS.some(campo => campo !== 'salarioBase' && mudou(campo))
  if (!soOAdicional && !aparte.length) return { conta, outras: [] }
  const descontoFaltas =
    agora.faltas === linha.faltas ? linha.r.descontoFaltas : emAvos(linha.r.remuneracaoMensal, agora.faltas)
  const horas = horasComoSePagaram(conta)
  return {
    conta: { ...conta, agora: { ...agora, r: { ...agora.r, ...horas, descontoFaltas } } },
    outras: [
      ...doValor('Faltas — cada uma muda de valor com o adicional', descontoFaltas - agora.r.descontoFaltas),
      ...doValor(
        'Horas extras e noturnas — valem menos sem o adicional',
        soma(PELA_HORA.map(campo => agora.r[campo] - horas[campo])),
      ),
    ],
  }
}

function motivoDoAfastamento(dias: number, ja: number, mes: string): string {
  if (ja) return `acerto do afastamento já lançado (${mes})`
  const quantos = `${pluralizar(Math.abs(dias), 'dia', 'dias')} de afastamento em ${mes}`
  const s = Math.abs(dias) === 1 ? '' : 's'
  return dias > 0
    ? `${quantos} registrado${s} depois do pagamento (dias que a empresa não paga)`
    : `${quantos} retirado${s} depois do pagamento (dias a pagar)`
}

function doAfastamento(conta: Conta, mudanca: MudancaDeAfastamento | null): Achado {
  const ja = saldoDoPar(conta, DO_AFASTAMENTO)
  const acerto = (falta: number, dias: number): PropostaDeDiferenca[] =>
    falta
      ? [{ ...proposta(DO_AFASTAMENTO, falta, motivoDoAfastamento(dias, ja, conta.mes)), causa: 'afastamento' }]
      : []
  // O afastamento já acertado foi desfeito depois: o acerto tem de voltar.
  if (!mudanca) return { ja, propostas: acerto(-ja, 0) }

  const { dias, ...visto } = mudanca
  const afastamento = { ...visto, regra: conta.afastamento ?? 'perguntar', retida: null }
  if (!mudanca.puro) {
    const rotulo = `Dias de afastamento (${mudanca.de} → ${mudanca.para}) mudaram junto com admissão, saída ou férias — confira à mão`
    return { ja, afastamento, outras: [{ rotulo, de: 0, para: mudanca.valorCentavos, porDecidir: true }] }
  }
  const falta = mudanca.valorCentavos - ja
  const propostas = acerto(falta, dias)
  const [retida] = propostas
  if (afastamento.regra !== 'nunca' || !retida) return { ja, afastamento, propostas }
  const rotulo = `Afastamento: ${Math.abs(dias)} dia(s) a ${dias > 0 ? 'mais' : 'menos'} depois do pagamento — a empresa escolheu manter o valor pago (Parâmetros DP)`
  return { ja, afastamento: { ...afastamento, retida }, outras: [{ rotulo, de: 0, para: falta }] }
}

const ganhoLiquido = (r: ResultadoDaFolha) => somaDe(GANHOS_DA_CONTA, campo => ler(r, campo)) - ler(r, 'descontoFaltas')

/** O que as mesmas férias passaram a dever: as horas, ou o adicional, que só se souberam depois de fechado o mês. */
const maisPelasFerias = ({ linha, agora }: Conta): number =>
  linha.r.avosFerias === agora.r.avosFerias
    ? Math.max(0, ler(agora.r, 'diferencaDeFerias') - ler(linha.r, 'diferencaDeFerias'))
    : 0

/** As horas que chegaram depois contam-se no próprio recibo. */
function chegaramHorasDasFerias({ linha, agora }: Conta): boolean {
  const pagos = linha.r.ferias?.recibos ?? []
  return !!agora.r.ferias?.recibos.some(({ feriasId, mediaDepoisCentavos = 0 }) => {
    const pago = pagos.find(recibo => recibo.feriasId === feriasId)
    return mediaDepoisCentavos > (pago?.mediaDepoisCentavos ?? 0)
  })
}

function daVigencia(conta: Conta): Achado {
  const { pelaVigencia, agora, mes } = conta
  const natureza = 'diferencaSalarial'
  const ja = lancadoEm(conta, natureza)
  const { r, de, para, semData }: NonNullable<Conta['pelaVigencia']> = pelaVigencia ?? agora
  const doContrato = ganhoLiquido(r) - ganhoLiquido(agora.r)
  const porAcertar = doContrato + maisPelasFerias(conta) - ja
  // A que não tem data não se propõe: só o que se digitou a acerta.
  const digitado = semData ? digitadoEm(conta, natureza) : 0
  const falta = porAcertar > 0 ? Math.max(0, porAcertar - digitado) : porAcertar
  if (falta <= 0 || semData) {
    const quais = aCancelar(conta, natureza)
    const porque =
      falta > 0
        ? 'o salário da ficha foi corrigido sem data; confira à mão'
        : `a menor; não vira desconto sozinha${quais && `: cancele ${quais}`}`
    const rotulo = `${NATUREZAS_DO_LANCAMENTO[natureza].rotulo} — ${porque}`
    return { ja, outras: falta ? [{ rotulo, de: 0, para: falta, porDecidir: true }] : [] }
  }
  const salarios = de && para ? ` (salário de ${formatarCentavos(de)} para ${formatarCentavos(para)})` : ''
  const motivo = ja
    ? `acerto da diferença salarial já lançada (${mes})`
    : doContrato
      ? `mudança de contrato com efeito em ${mes}${salarios}, registrada depois do fechamento`
      : chegaramHorasDasFerias(conta)
        ? `horas que entram na média das férias de ${mes}, e só chegaram depois do fechamento`
        : `o que se paga nas férias de ${mes} mudou depois do fechamento`
  return { ja, propostas: [{ natureza, valorCentavos: falta, motivo }] }
}

interface PagoAParte {
  devido?: number
  motivo: string
  ja?: number
  /** O que se faz quando se acertou a mais e o dinheiro já saiu. */
  depoisDePago?: string
}

/** O que se pagou fora da folha do mês, e um aumento registrado depois deixou a menos. */
function doQueSePagouAParte(conta: Conta, natureza: NaturezaDoLancamento, aParte: PagoAParte): Achado {
  const { devido = 0, motivo, ja = lancadoEm(conta, natureza) } = aParte
  const saiu = conta.lancados.some(lancado => lancado.natureza === natureza && lancado.noTermo)
  const { depoisDePago = saiu ? 'combine com a pessoa a devolução' : 'combine com a pessoa e lance o desconto' } =
    aParte
  const valorCentavos = devido - ja
  if (valorCentavos > 0) return { ja, propostas: [{ natureza, valorCentavos, motivo }] }
  const quais = aCancelar(conta, natureza)
  const passo = quais ? `cancele ${quais}, e o que ainda se dever volta a esta lista` : depoisDePago
  const rotulo = `${NATUREZAS_DO_LANCAMENTO[natureza].rotulo} — já acertada a mais; não vira desconto sozinha: ${passo}`
  return { ja, outras: valorCentavos ? [{ rotulo, de: 0, para: valorCentavos, porDecidir: true }] : [] }
}

function dasCausas(conta: Conta, natureza: NaturezaDoLancamento): Achado {
  const causas = conta.causas.filter(causa => causa.natureza === natureza)
  const porDescontar = causas.flatMap(({ centavos, porDescontar: dito }): OutraDiferenca[] => {
    if (centavos >= 0 || !dito) return []
    return [{ rotulo: dito.rotulo, de: dito.descontado, para: dito.descontado - centavos, porDecidir: true }]
  })
  const achado = doQueSePagouAParte(conta, natureza, {
    devido: soma(causas.map(({ centavos, porDescontar: dito }) => (dito ? Math.max(0, centavos) : centavos))),
    motivo: causas.flatMap(({ centavos, porque }) => (centavos > 0 ? porque : [])).join('; '),
  })
  return { ...achado, outras: [...(achado.outras ?? []), ...porDescontar] }
}

/** Também o que o DP devolveu à mão: é o mesmo imposto, do mesmo mês. O que passa do que a conta acha, ele lá sabe porquê. */
function jaDevolvido(conta: Conta, devidoCentavos: number): number {
  const aMao = conta.lancados.filter(lancado => !ehDiferenca(lancado) && devolveImposto(lancado))
  const digitado = soma(aMao.map(({ valorCentavos }) => valorCentavos))
  return lancadoEm(conta, 'estornoIrrfAnterior') + Math.min(digitado, devidoCentavos)
}

/** Devolve-se pela folha o que a lei ainda deixa corrigir nela; o resto diz-se a quem decide. */
function doImposto(conta: Conta): Achado {
  const { irrfAMaisCentavos = 0, irrfPelaFicha: pelaFicha, irrfDeOutroAno, linha, mes } = conta
  const natureza = 'estornoIrrfAnterior'
  const { irrf } = linha.r
  const desfeito = Math.max(0, irrfAMaisCentavos)
  const aMais = pelaFicha ? Math.max(0, irrf - pelaFicha.centavos) : 0
  const ja = jaDevolvido(conta, desfeito + aMais)
  const jaPeloDesfeito = Math.min(desfeito, ja)
  const jaPelaFicha = Math.min(aMais, ja - jaPeloDesfeito)
  const aMao = pelaFicha?.aMao ?? (aMais && irrfDeOutroAno ? NA_DECLARACAO : null)
  const causas = [
    desfeito > 0 && 'mudou outro pagamento do mesmo mês, ou a folha fechou de novo com menos',
    aMais > 0 && 'os dependentes ou a pensão só se registraram depois do fechamento',
  ]
  const achado = doQueSePagouAParte(conta, natureza, {
    devido: (irrfDeOutroAno ? jaPeloDesfeito : desfeito) + (aMao ? jaPelaFicha : aMais),
    motivo: `imposto retido a mais em ${mes}: ${causas.filter(Boolean).join('; ')}`,
    ja,
    depoisDePago: NO_AJUSTE_ANUAL,
  })
  const porDecidir = (rotulo: string, de: number, para: number): OutraDiferenca[] =>
    Math.abs(para - de) < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA ? [] : [{ rotulo, de, para, porDecidir: true }]
  const outras = [
    ...(achado.outras ?? []),
    ...porDecidir(
      `Imposto de renda do mês, com tudo o que nele se pagou — ${comoReabrir(conta.lancados, NO_AJUSTE_ANUAL)}`,
      irrf,
      irrf + desfeito - irrfAMaisCentavos,
    ),
    ...(irrfDeOutroAno
      ? porDecidir(
          `Imposto de renda do mês, com tudo o que nele se pagou — ${NA_DECLARACAO}`,
          irrf - jaPeloDesfeito,
          irrf - desfeito,
        )
      : []),
    ...(pelaFicha && aMao
      ? porDecidir(
          `Imposto de renda, com os dependentes e a pensão da ficha — ${aMao}`,
          irrf - jaPelaFicha,
          pelaFicha.centavos,
        )
      : []),
  ]
  return { ...achado, outras }
}

/** Um atrasado não se tira do salário sem que alguém o combine com a pessoa; o que não coube, a folha seguinte já o desconta. */
function pensaoDeOutroValor({ linha: { r }, pensaoCentavos = 0 }: Conta): OutraDiferenca[] {
  const de = pensaoDescontada(r)
  const falta = pensaoPedida(r) < pensaoCentavos
  // Um atrasado também se desconta: é a mais só o que a ficha dizia então, e deixou de dizer.
  const sobra = pensaoCentavos < de && pensaoCentavos < r.deducoesDoIrrf.pensaoCentavos
  const rotulo = falta
    ? 'Pensão alimentícia por descontar — combine com a pessoa e lance o desconto'
    : 'Pensão alimentícia descontada a mais — se ainda não foi entregue, devolva-a na folha seguinte'
  return falta || sobra ? [{ rotulo, de, para: pensaoCentavos, porDecidir: true }] : []
}

/** O dos dias que o INSS paga: a parte do depósito do mês que não vem do que a pessoa recebeu. */
function fgtsDoAcidente(r: ResultadoDaFolha): number {
  const base = basesDoInssEDoFgts(r).fgts
  return base && Math.round((r.fgts * (r.baseFgtsDoAcidente ?? 0)) / base)
}

/** A folha fechou sem elas, com as que vieram substituir, ou com a estimativa, que não tem a média das horas. */
function feriasPagasDepois({ linha, agora }: Conta): boolean {
  const jaPagas = new Set(linha.r.ferias?.recibos.flatMap(({ feriasId, pago }) => (pago ? feriasId : [])))
  return !!agora.r.ferias?.recibos.some(({ feriasId, pago }) => pago && !jaPagas.has(feriasId))
}

/** Quem recebe não dá por nada: só a guia, e a remuneração declarada, dizem o que a empresa compensa ou deposita. */
function soNaGuia(conta: Conta): OutraDiferenca[] {
  const { linha, agora } = conta
  const reabra = (de: number, para: number, rotulo: (valor: string) => string): OutraDiferenca[] =>
    de === para ? [] : [{ rotulo: rotulo(formatarCentavos(Math.abs(para - de))), de, para, porDecidir: true }]
  const [licencaPaga, licenca] = [linha.r, agora.r].map(r => r.maternidade?.centavos ?? 0) as [number, number]
  const [fgtsPago, fgts] = [linha.r, agora.r].map(fgtsDoAcidente) as [number, number]
  const [estimadas, ferias] = [linha.r, agora.r].map(r => r.ferias?.baseInssCentavos ?? 0) as [number, number]
  return [
    ...(feriasPagasDepois(conta)
      ? reabra(
          estimadas,
          ferias,
          () => 'Férias pagas depois de fechada a folha: reabra só esta pessoa, e o INSS e o FGTS saem pelo recibo',
        )
      : []),
    ...reabra(licencaPaga, licenca, valor =>
      licenca > licencaPaga
        ? `Licença-maternidade digitada depois do pagamento: reabra só esta pessoa, e ${valor} voltam na guia`
        : `Licença-maternidade retirada depois do pagamento: reabra só esta pessoa, e ${valor} deixam de voltar na guia`,
    ),
    // Sem outra base, o que muda é só o arredondamento.
    ...(linha.r.baseFgtsDoAcidente === agora.r.baseFgtsDoAcidente
      ? []
      : reabra(
          fgtsPago,
          fgts,
          valor =>
            `FGTS do acidente de trabalho: reabra só esta pessoa, e ${valor} ${fgts > fgtsPago ? 'vão' : 'deixam de ir'} na guia`,
        )),
  ]
}

/** O afastamento explica só os dias dele: o adicional que se registrou com ele continua por acertar. */
function foraDoAfastamento({ linha, agora }: Conta, { valorCentavos }: MudancaDeAfastamento): OutraDiferenca[] {
  const [de, para] = [pelosDias(linha.r) + valorCentavos, pelosDias(agora.r)]
  const rotulo = 'Salário e adicionais dos dias pagos, já sem os de afastamento'
  return Math.abs(para - de) < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA ? [] : [{ rotulo, de, para, porDecidir: true }]
}

function informativos(conta: Conta, explicadosPeloAfastamento: boolean): OutraDiferenca[] {
  const { linha, agora } = conta
  const jaSePropoe = maisPelasFerias(conta) > 0
  const jaExplicados: readonly Valor[] = explicadosPeloAfastamento ? SEGUEM_OS_DIAS : []
  return chavesDe(ITENS_INFORMATIVOS)
    .filter(campo => !jaExplicados.includes(campo) && !(campo === 'diferencaDeFerias' && jaSePropoe))
    .map(campo => ({
      rotulo: ITENS_INFORMATIVOS[campo],
      de: ler(linha.r, campo),
      para: ler(agora.r, campo),
      porDecidir: true as const,
    }))
    .filter(({ de, para }) => de !== para)
}

/** O mês anterior, corrigido depois deste, deixou por descontar outro valor: também o que daqui se passou adiante muda. */
function descontoDoMesAnterior({ linha, agora, lancados }: Conta): OutraDiferenca[] {
  const [de, para] = [descontoAnteriorPedido(linha.r), descontoAnteriorPedido(agora.r)]
  const rotulo = `Desconto do mês anterior — ${comoReabrir(lancados, ACERTE_O_A_MAO)}`
  return de === para ? [] : [{ rotulo, de, para, porDecidir: true }]
}

/** Lançado ou cancelado com o mês reaberto, que fechou de novo sem esta pessoa: a linha dela ficou como era. */
function lancamentosForaDaLinha({ linha, agora, lancados }: Conta): OutraDiferenca[] {
  // O que conta como salário segue os dias dele, e diz-se com eles.
  const porId = ({ lancamentos }: ResultadoDaFolha) =>
    mapaPorId(lancamentos.filter(({ contaComoSalario }) => !contaComoSalario))
  const [pagos, deAgora] = [porId(linha.r), porId(agora.r)]
  return [...new Map([...pagos, ...deAgora]).values()]
    .map(({ id, natureza, rubrica }) => ({
      rotulo: `Lançamento "${rubrica?.nome || NATUREZAS_DO_LANCAMENTO[natureza].rotulo}", que a folha paga não acompanhou — ${comoReabrir(lancados, ACERTE_O_A_MAO)}`,
      de: pagos.get(id)?.pedidoCentavos ?? 0,
      para: deAgora.get(id)?.pedidoCentavos ?? 0,
      porDecidir: true as const,
    }))
    .filter(({ de, para }) => de !== para)
}

/**
 * Só com a média dos salários do mês, a conta refeita não sabe quanto já se pagou pelo aumento que valeu nas férias: se elas
 * são as mesmas, foi o que está na linha.
 */
function comADiferencaDeFeriasPaga({ r: pago, salariosDoMes }: LinhaDaFolhaFechada, agora: Conta['agora']) {
  if (salariosDoMes || pago.avosFerias !== agora.r.avosFerias) return agora
  return { ...agora, r: { ...agora.r, diferencaDeFerias: pago.diferencaDeFerias } }
}

/** Quem marca o adicional depois de o ter lançado à mão na folha que se pagou já o pagou. */
const riscoPagoAMao = ({ linha, agora }: Conta): number =>
  adicionalDeRiscoNaConta(agora.r) > adicionalDeRiscoNaConta(linha.r) ? adicionalDeRiscoLancado(linha.r) : 0

/**
 * As que se lançaram à mão na folha paga por faltar uma batida, que só chegou depois, podem ser as que agora se propõem. Só se há mais
 * horas: as mesmas, com outro adicional, também valem outro dinheiro.
 */
function horasPagasAMao({ linha, agora }: Conta): number {
  const { extraComum, extraDomFer, noturno } = horasDosLancamentos(linha.r.lancamentos)
  const haMais = (horas: 'minutosHoraExtra' | 'horasNoturnasDePagamento') => agora.r[horas] > linha.r[horas]
  const parteDe = (centavos: number, lancadas: number, total = 0) =>
    total ? Math.round((centavos * lancadas) / total) : 0
  return (
    (haMais('minutosHoraExtra') ? parteDe(agora.r.horaExtra, extraComum + extraDomFer, agora.r.minutosHoraExtra) : 0) +
    (haMais('horasNoturnasDePagamento') ? parteDe(agora.r.adicionalNoturno, noturno, agora.noturno?.minutosRelogio) : 0)
  )
}

/** O que falta acertar com a pessoa: o que mudou desde o pagamento, menos o que já foi lançado ou pago à parte. */
export function diferencasDaPessoa(comparacao: Comparacao): DiferencasDaPessoa {
  const { competencia, linha: paga, agora: refeita, lancados, salarioDeHoje = false } = comparacao
  const aMao = lancados.filter(lancado => !ehDiferenca(lancado) && !devolveImposto(lancado))
  const daPessoa = {
    funcionarioId: paga.funcionarioId,
    funcionarioNome: paga.funcionarioNome,
    salarioDeHoje,
    aMaoCentavos: soma(aMao.map(l => Math.abs(Math.round(l.valorCentavos) || 0))),
  }
  if (!refeita)
    return {
      ...daPessoa,
      propostas: [],
      jaLancadoCentavos: 0,
      outras: [],
      saiuDaConta: true,
      comoReabrir: comoReabrir(lancados, 'acerte-o com o contador', ''),
    }

  const { linha, agora } = semAsFaltasQueEramFerias(paga, {
    ...refeita,
    diasDeFalta: refeita.apuracao?.diasDeFalta,
  })
  const conta: Conta = { ...comparacao, linha, agora: comADiferencaDeFeriasPaga(linha, agora), mes: mesBr(competencia) }
  const emMedia = (linha.salariosDoMes?.length ?? 0) > 1 || agora.adicionalMudouNoMes
  const mudanca = mudancaDeAfastamento(linha.r, agora.r, emMedia, agora.insalubridadeInteira)
  const dosDias = doAfastamento(conta, mudanca)
  const aparte = mudanca?.puro ? foraDoAfastamento(conta, mudanca) : []
  const { conta: semDecidir, outras: doAdicional } = comoSePagou(conta, aparte)
  const achados = [
    ...ITENS_DE_DIFERENCA.map(item => doItem(semDecidir, item)),
    dosDias,
    daVigencia(conta),
    ...[...new Set(conta.causas.map(({ natureza }) => natureza))].map(natureza => dasCausas(conta, natureza)),
    doImposto(conta),
  ]
  const propostas = achados.flatMap(achado => achado.propostas ?? [])
  const noutroMes = propostas.some(devolveImposto) ? (comparacao.devolvidoNoutroMesCentavos ?? 0) : 0
  return {
    ...daPessoa,
    propostas,
    aMaoCentavos: daPessoa.aMaoCentavos + noutroMes + riscoPagoAMao(conta) + horasPagasAMao(semDecidir),
    jaLancadoCentavos: soma(achados.map(({ ja }) => Math.abs(ja))),
    outras: [
      ...aparte,
      ...informativos(conta, !!mudanca?.puro),
      ...descontoDoMesAnterior(conta),
      ...doAdicional,
      ...lancamentosForaDaLinha(conta),
      ...pensaoDeOutroValor(conta),
      ...soNaGuia(conta),
      ...achados.flatMap(({ outras = [] }) => outras),
    ],
    saiuDaConta: false,
    ...(dosDias.afastamento && { afastamento: dosDias.afastamento }),
  }
}
