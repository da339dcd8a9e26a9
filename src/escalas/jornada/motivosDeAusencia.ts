/*
 * Holds the fixed tables of absence reasons and kinds of leave, with the lookups that read them. A
 * reason decides whether the day is deducted or excused, whether the person stays off the
 * schedule, and which limits and proof go with it. A reason's lookup falls back to the excused
 * "other" entry, while a leave's lookup returns nothing for an unknown value. Some kinds of leave
 * point to a period of zeroed schedule instead of becoming an absence.
 */
import type { MotivoDeZerar } from '../tipos'

/**
 * The keys type `grupo` below, so a reason can only use a group that exists here; the values are
 * just labels.
 */
export const GRUPOS_DE_MOTIVOS = {
  saude: 'Saúde (atestado)',
  lei: 'Ausências que a lei garante',
  falta: 'Faltas',
  outro: 'Outros',
} as const

/** Tudo em dias. O limite só avisa: a convenção ou a empresa podem dar mais. */
export interface LimiteLegal {
  /** Por lançamento. */
  dias?: number
  /**
   * Calendar days in a row, weekends included: three days from a Friday end on Sunday. The one-day
   * limit for blood donation does without it.
   */
  contagem?: 'corridos'
  /**
   * A ceiling with no yearly renewal, such as 2 days for voter registration. For prenatal visits
   * the help text ties the 6 to each pregnancy.
   */
  total?: number
  porAno?: number
  /**
   * Kept apart from `porAno`, and may join `dias`: blood donation has 1 day per entry and 1 in
   * twelve months.
   */
  por12Meses?: number
}

/**
 * An optional flag left out reads as no, so a new reason stays on the schedule and asks for no
 * proof unless its row says otherwise.
 */
export interface MotivoDeAusencia {
  /**
   * Must be unique, since the lookup stops at the first match. Renaming one sends the old id to
   * the fallback: a renamed `falta` would turn from deducted into excused.
   */
  id: string
  rotulo: string
  /** "Falta" desconta; "Atestado" abona. */
  status: 'Falta' | 'Atestado'
  grupo: keyof typeof GRUPOS_DE_MOTIVOS
  /**
   * Left out where the table sets no number, as for attending court, which lasts as long as
   * needed.
   */
  limite?: LimiteLegal
  /** Leva CID e profissional. */
  atestado?: boolean
  /** Nunca vale o dia inteiro. */
  soDeHoras?: boolean
  /** Quem está ausente por isto não se põe na escala, e a jornada do dia não conta. */
  foraDaEscala?: boolean
  /**
   * Independent of `comprovante`, which only names the document: the suspension names a signed
   * letter without setting this flag.
   */
  pedeComprovante?: boolean
  comprovante?: string
  baseLegal?: string
  ajuda?: string
}

/**
 * `foraDaEscala` is not shared here because the certificate for hours covers part of a day; the
 * whole-day rows add it themselves. `as const` keeps the literal types that `status` and `grupo`
 * require.
 */
const DE_SAUDE = { status: 'Atestado', grupo: 'saude', atestado: true, pedeComprovante: true } as const
// O id destas começa por "licenca": é pelo começo que os vales sabem como tratar o dia.
const DA_LEI = { status: 'Atestado', grupo: 'lei', pedeComprovante: true, foraDaEscala: true } as const

/** Responde também por qualquer motivo que a tabela não tenha. */
const OUTRO_MOTIVO: MotivoDeAusencia = {
  id: 'outro',
  rotulo: 'Outro motivo (abonado)',
  status: 'Atestado',
  grupo: 'outro',
}

/**
 * Shared fields are spread first in a row, so whatever the row states itself wins. The generic
 * `licenca` does not use the shared legal fields, as it asks for no proof. The last row is the
 * same object the lookup falls back to, so choosing "other" and having an unknown id give the same
 * result.
 */
export const MOTIVOS_DE_AUSENCIA: readonly MotivoDeAusencia[] = [
  {
    ...DE_SAUDE,
    id: 'atestado',
    rotulo: 'Atestado médico',
    foraDaEscala: true,
    comprovante: 'O atestado, com o nome e o registro de quem assinou',
    baseLegal: 'Lei 8.213, art. 60, § 3º',
    ajuda: 'A empresa paga os 15 primeiros dias; do 16º em diante, o INSS.',
  },
  {
    ...DE_SAUDE,
    id: 'atestado-horas',
    rotulo: 'Atestado de horas (comparecimento)',
    soDeHoras: true,
    comprovante: 'A declaração de comparecimento, com o horário',
    ajuda: 'Abona só o horário da consulta ou do exame, e não entra na conta dos 15 dias.',
  },
  {
    ...DE_SAUDE,
    id: 'atestado-odontologico',
    rotulo: 'Atestado odontológico',
    foraDaEscala: true,
    comprovante: 'O atestado, com o nome e o CRO de quem assinou',
    baseLegal: 'Lei 5.081, art. 6º, III',
    ajuda: 'Vale como o atestado médico, também na conta dos 15 dias.',
  },
  {
    ...DE_SAUDE,
    id: 'acidente-trabalho',
    rotulo: 'Acidente de trabalho',
    foraDaEscala: true,
    comprovante: 'O atestado do atendimento',
    baseLegal: 'Lei 8.213, arts. 19 a 22',
    ajuda: 'Inclui o acidente de trajeto. A CAT vence no primeiro dia útil depois do acidente.',
  },
  {
    ...DA_LEI,
    id: 'licenca-luto',
    rotulo: 'Falecimento na família',
    limite: { dias: 2, contagem: 'corridos' },
    comprovante: 'A certidão de óbito',
    baseLegal: 'CLT, art. 473, I',
    ajuda: 'Cônjuge, ascendente, descendente, irmão ou dependente econômico.',
  },
  {
    ...DA_LEI,
    id: 'licenca-casamento',
    rotulo: 'Casamento',
    limite: { dias: 3, contagem: 'corridos' },
    comprovante: 'A certidão de casamento',
    baseLegal: 'CLT, art. 473, II',
  },
  {
    ...DA_LEI,
    id: 'licenca-paternidade',
    rotulo: 'Nascimento ou adoção de filho',
    limite: { dias: 5, contagem: 'corridos' },
    comprovante: 'A certidão de nascimento ou o termo de guarda',
    baseLegal: 'CLT, art. 473, III',
  },
  {
    ...DA_LEI,
    id: 'licenca-doacao-sangue',
    rotulo: 'Doação de sangue',
    limite: { dias: 1, por12Meses: 1 },
    comprovante: 'A declaração do hemocentro',
    baseLegal: 'CLT, art. 473, IV',
  },
  {
    ...DA_LEI,
    id: 'licenca-alistamento-eleitoral',
    rotulo: 'Alistamento eleitoral',
    limite: { total: 2 },
    comprovante: 'A declaração do cartório eleitoral',
    baseLegal: 'CLT, art. 473, V',
  },
  {
    ...DA_LEI,
    id: 'licenca-servico-militar',
    rotulo: 'Exigência do serviço militar',
    comprovante: 'A declaração da junta ou da unidade militar',
    baseLegal: 'CLT, art. 473, VI',
  },
  {
    ...DA_LEI,
    id: 'licenca-vestibular',
    rotulo: 'Prova de vestibular',
    comprovante: 'A declaração de comparecimento à prova',
    baseLegal: 'CLT, art. 473, VII',
  },
  {
    ...DA_LEI,
    id: 'licenca-juizo',
    rotulo: 'Comparecimento à Justiça',
    comprovante: 'A certidão de comparecimento',
    baseLegal: 'CLT, art. 473, VIII',
    ajuda: 'Pelo tempo que for necessário: se foram só algumas horas, lance o horário.',
  },
  {
    ...DA_LEI,
    id: 'licenca-acompanhar-gestante',
    rotulo: 'Acompanhar a companheira grávida',
    limite: { total: 6 },
    comprovante: 'A declaração de acompanhante',
    baseLegal: 'CLT, art. 473, X',
    ajuda: 'Até seis consultas ou exames em cada gravidez.',
  },
  {
    ...DA_LEI,
    id: 'licenca-acompanhar-filho',
    rotulo: 'Acompanhar filho de até 6 anos ao médico',
    limite: { porAno: 1 },
    comprovante: 'A declaração de acompanhante',
    baseLegal: 'CLT, art. 473, XI',
  },
  {
    ...DA_LEI,
    id: 'licenca-exame-preventivo',
    rotulo: 'Exame preventivo de câncer',
    limite: { por12Meses: 3 },
    comprovante: 'A declaração do exame',
    baseLegal: 'CLT, art. 473, XII',
  },
  {
    ...DA_LEI,
    id: 'licenca-mesario',
    rotulo: 'Folga de quem trabalhou na eleição',
    comprovante: 'A declaração da Justiça Eleitoral',
    baseLegal: 'Lei 9.504, art. 98',
    ajuda: 'O dobro dos dias da convocação.',
  },
  { id: 'licenca', rotulo: 'Licença', status: 'Atestado', grupo: 'lei', foraDaEscala: true },
  {
    id: 'falta',
    rotulo: 'Falta sem justificativa',
    status: 'Falta',
    grupo: 'falta',
    ajuda: 'Desconta o dia, e pesa nas férias e no 13º.',
  },
  {
    id: 'suspensao',
    rotulo: 'Suspensão disciplinar',
    status: 'Falta',
    grupo: 'falta',
    foraDaEscala: true,
    limite: { dias: 30, contagem: 'corridos' },
    comprovante: 'A carta de suspensão assinada',
    baseLegal: 'CLT, art. 474',
  },
  {
    id: 'ferias',
    rotulo: 'Férias',
    status: 'Atestado',
    grupo: 'outro',
    foraDaEscala: true,
    ajuda: 'Só abona o dia no ponto. As férias com recibo se lançam na aba Férias.',
  },
  { id: 'folga', rotulo: 'Folga concedida', status: 'Atestado', grupo: 'outro' },
  OUTRO_MOTIVO,
]

/**
 * Must match the id in the table. It is typed apart from it, so changing one alone still compiles,
 * and the lookup would then answer with "other".
 */
export const MOTIVO_DO_ACIDENTE = 'acidente-trabalho'

/**
 * Never returns undefined: null, an empty id or an unknown one gives "other". The match is exact,
 * so `Falta` with a capital does not find `falta`.
 */
export const motivoDaAusencia = (id: string | null | undefined): MotivoDeAusencia =>
  MOTIVOS_DE_AUSENCIA.find(motivo => motivo.id === id) ?? OUTRO_MOTIVO

/**
 * `suspensao` gives `Falta` and `folga` gives `Atestado`. An absent or unknown id also gives
 * `Atestado`, so it is excused, not deducted.
 */
export const statusDoMotivo = (id: string | null | undefined): MotivoDeAusencia['status'] => motivoDaAusencia(id).status

export interface TipoDeLicenca {
  valor: string
  rotulo: string
  /** Com ele, a licença não vira ausência: é um período da escala zerada, com este motivo. */
  escalaZerada?: MotivoDeZerar
  ajuda: string
}

/**
 * Read `escalaZerada`, not `valor`, to get the zeroing reason: they coincide for `maternidade`,
 * but `sem-vencimento` maps to `licenca-nao-remunerada`. Only `paga` has none and stays an
 * ordinary absence.
 */
export const TIPOS_DE_LICENCA: readonly TipoDeLicenca[] = [
  { valor: 'paga', rotulo: 'Paga pela empresa (paternidade, casamento, luto…)', ajuda: 'Dia abonado: não desconta.' },
  {
    valor: 'sem-vencimento',
    rotulo: 'Sem vencimento (não remunerada)',
    escalaZerada: 'licenca-nao-remunerada',
    ajuda:
      'Não é paga. Se lança na Escala zerada como "Licença não remunerada": lá os dias saem do salário e o afastamento vai ao eSocial.',
  },
  {
    valor: 'maternidade',
    rotulo: 'Licença-maternidade',
    escalaZerada: 'maternidade',
    ajuda: 'Se lança na Escala zerada como "Licença-maternidade" (salário-maternidade, compensado na guia do INSS).',
  },
]

/**
 * Takes any value and compares strictly, so raw input needs no conversion first. There is no
 * default kind: the caller must handle undefined, unlike with `motivoDaAusencia`.
 */
export const tipoDeLicenca = (valor: unknown): TipoDeLicenca | undefined =>
  TIPOS_DE_LICENCA.find(tipo => tipo.valor === valor)
