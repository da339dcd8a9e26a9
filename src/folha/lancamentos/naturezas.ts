/*
 * Defines the types of payroll entry in one table: how each is measured, which side and taxes it
 * touches, and who may create it. Small builders fill in the common cases, and the type of valid
 * keys is derived from the table. The guards and limits at the end are what the entry rules use to
 * check incoming data.
 */
import type { LadoDaVerba, VerbaDaFolha } from '../verbas'

/** "salario" entra no INSS, no FGTS e no IR; "premio", só no IR; "liquido", em nenhum. */
export type EfeitoDoLancamento = 'salario' | 'premio' | 'liquido'

/**
 * No natureza below joins the effect premio with the side desconto, so that pair has no text to
 * show.
 */
export const COMO_ENTRA: Record<EfeitoDoLancamento, Record<LadoDaVerba, string>> = {
  salario: { provento: 'Entra no salário: INSS, FGTS e IR', desconto: 'Desconta do salário: reduz INSS, FGTS e IR' },
  premio: { provento: 'Entra como prêmio: só IR', desconto: '' },
  liquido: {
    provento: 'Entra no líquido: sem INSS, FGTS ou IR',
    desconto: 'Desconta do líquido: não mexe em INSS, FGTS ou IR',
  },
}

/**
 * A missing flag means no, so a new natureza without aMao or soComRubrica cannot be launched by
 * hand.
 */
export interface DescricaoDaNatureza {
  rotulo: string
  /** Sem unidade, o lançamento é um valor em centavos. */
  unidade?: 'horas' | 'zerar'
  /**
   * Absent for hours and for naoDescontar.
   */
  efeito?: EfeitoDoLancamento
  lado?: LadoDaVerba
  aMao?: boolean
  /**
   * Enough to allow launching by hand without aMao, as long as a rubrica is chosen.
   */
  soComRubrica?: boolean
  /** É diferença de um mês anterior, e diz de qual. */
  pedeOrigem?: boolean
  repete?: boolean
  /**
   * Several naturezas may share one: the three refunds of overpaid overtime, night hours and DSR
   * all go to pagoAMais.
   */
  verba?: VerbaDaFolha
}

/**
 * Without repete, so montarLancamento refuses to repeat hours from one month to the next.
 */
const horas = (rotulo: string, verba: VerbaDaFolha): DescricaoDaNatureza => ({
  rotulo,
  unidade: 'horas',
  lado: 'provento',
  aMao: true,
  verba,
})

/**
 * A given como replaces the default whole; it is not merged with it. Passing just pedeOrigem would
 * lose aMao, and passing an empty object leaves the type to the system.
 */
const valor = (
  rotulo: string,
  efeito: EfeitoDoLancamento,
  lado: LadoDaVerba,
  verba: VerbaDaFolha,
  como: Partial<DescricaoDaNatureza> = { aMao: true, repete: true },
): DescricaoDaNatureza => ({ rotulo, efeito, lado, verba, ...como })

/**
 * Fixed to the effect salario. Differences with another effect, such as abonoAnterior and
 * dobraAnterior, call valor directly and repeat the two flags.
 */
const diferenca = (rotulo: string, lado: LadoDaVerba, verba: VerbaDaFolha) =>
  valor(rotulo, 'salario', lado, verba, { aMao: true, pedeOrigem: true })

/**
 * The keys are saved as natureza in the entries and also accepted in the spreadsheet, so renaming
 * one affects both. satisfies checks each row and still keeps the exact keys for
 * NaturezaDoLancamento.
 */
const naturezas = {
  horaExtraMes: horas('Hora extra', 'horaExtra'),
  horaExtraMesDomFer: horas('Hora extra em domingo ou feriado', 'horaExtraDomFer'),
  adicionalNoturnoMes: horas('Horas de adicional noturno', 'adicionalNoturno'),

  gratificacao: valor('Gratificação', 'salario', 'provento', 'gratificacao'),
  premio: valor('Prêmio', 'premio', 'provento', 'premio'),
  reembolso: valor('Reembolso', 'liquido', 'provento', 'reembolso'),
  descontoAvulso: valor('Desconto avulso', 'liquido', 'desconto', 'descontoAvulso'),
  descontoSalarial: valor('Desconto no salário', 'salario', 'desconto', 'descontoSalarial', {
    soComRubrica: true,
    repete: true,
  }),
  naoDescontar: { rotulo: 'Não descontar neste mês', unidade: 'zerar', aMao: true },

  diferencaSalarial: diferenca('Diferença salarial', 'provento', 'diferencaSalarial'),
  horaExtraAnterior: diferenca('Hora extra de mês anterior', 'provento', 'horaExtraAnterior'),
  estornoHoraExtraAnterior: diferenca('Hora extra paga a mais', 'desconto', 'pagoAMais'),
  noturnoAnterior: diferenca('Adicional noturno de mês anterior', 'provento', 'noturnoAnterior'),
  estornoNoturnoAnterior: diferenca('Adicional noturno pago a mais', 'desconto', 'pagoAMais'),
  dsrAnterior: diferenca('DSR de mês anterior', 'provento', 'dsrAnterior'),
  estornoDsrAnterior: diferenca('DSR pago a mais', 'desconto', 'pagoAMais'),
  faltasAnteriores: diferenca('Faltas de mês anterior', 'desconto', 'faltasAnteriores'),
  estornoFaltasAnteriores: diferenca('Devolução de faltas de mês anterior', 'provento', 'estornoDeFaltas'),
  afastamentoAnterior: diferenca('Dias de afastamento pagos a mais', 'desconto', 'afastamentoAnterior'),
  abonoAnterior: valor('Diferença do abono de férias', 'liquido', 'provento', 'abonoFerias', {
    aMao: true,
    pedeOrigem: true,
  }),
  dobraAnterior: valor('Diferença da dobra de férias', 'premio', 'provento', 'dobraDeFerias', {
    aMao: true,
    pedeOrigem: true,
  }),
  decimoAnterior: diferenca('Diferença do 13º', 'provento', 'diferencaSalarial'),
  estornoIrrfAnterior: valor('Imposto de renda retido a mais', 'liquido', 'provento', 'reembolso', {
    aMao: true,
    pedeOrigem: true,
  }),
  estornoDescontoAnterior: valor('Desconto de mês anterior devolvido', 'liquido', 'provento', 'reembolso', {
    aMao: true,
    pedeOrigem: true,
  }),
  recebidoAMaisAnterior: valor('Recebido a mais em mês anterior', 'liquido', 'desconto', 'descontoAvulso', {
    aMao: true,
    pedeOrigem: true,
  }),
  estornoRecebidoAMaisAnterior: valor('Desconto do recebido a mais devolvido', 'liquido', 'provento', 'reembolso', {
    aMao: true,
    pedeOrigem: true,
  }),
  estornoAfastamentoAnterior: diferenca('Dias de afastamento devolvidos', 'provento', 'estornoDeAfastamento'),

  mediaDaMaternidade: valor('Média da licença-maternidade', 'salario', 'provento', 'salarioBase', {}),
  descontoSaldoDoDecimo: valor('Saldo do 13º a descontar', 'liquido', 'desconto', 'descontoSaldoDoDecimo', {}),
} satisfies Record<string, DescricaoDaNatureza>

export type NaturezaDoLancamento = keyof typeof naturezas

/**
 * The wider type lets optional fields be read for any key; on the exact type, a row without repete
 * would not have that field.
 */
export const NATUREZAS_DO_LANCAMENTO: Readonly<Record<NaturezaDoLancamento, DescricaoDaNatureza>> = naturezas

/**
 * hasOwn leaves out inherited names: 'toString' is a string but not a natureza.
 */
export const ehNatureza = (chave: unknown): chave is NaturezaDoLancamento =>
  typeof chave === 'string' && Object.hasOwn(naturezas, chave)

/** Os descontos automáticos que se podem deixar de fazer num mês. */
export const VERBAS_QUE_SE_ZERAM = {
  descontoVT: 'Vale-transporte',
  descontoVR: 'Vale-refeição',
  descontoVA: 'Vale-alimentação',
  adiantamentoQuinzenal: 'Adiantamento quinzenal',
}

export type VerbaZerada = keyof typeof VERBAS_QUE_SE_ZERAM

export const ehVerbaQueSeZera = (chave: unknown): chave is VerbaZerada =>
  typeof chave === 'string' && Object.hasOwn(VERBAS_QUE_SE_ZERAM, chave)

/**
 * Follows the same rule as erroDaNatureza, so a type offered by this test is not refused there as
 * belonging to the system.
 */
export const seLancaAMao = (natureza: NaturezaDoLancamento): boolean =>
  !!(NATUREZAS_DO_LANCAMENTO[natureza].aMao || NATUREZAS_DO_LANCAMENTO[natureza].soComRubrica)

/**
 * 300 hours × 60.
 */
export const MAXIMO_DE_MINUTOS = 18_000
/**
 * In centavos: R$ 1.000.000,00.
 */
export const MAXIMO_DE_CENTAVOS = 100_000_000

/**
 * Takes unknown input without converting it: '10', NaN, Infinity, undefined, 1.5 and 0 are all
 * false.
 */
export const ehInteiroPositivo = (valor: unknown): valor is number => Number.isInteger(valor) && (valor as number) > 0
