/*
 * Searches a health certificate for coincidences worth a look, such as touching a holiday or
 * repeating on Mondays and Fridays. padroesDoAtestado builds the history of the last 365 days and
 * runs the rules of two tables; each returns a sentence or false, and its key becomes chave. The
 * first table needs only the certificate and the context, the second counts over the history. A
 * lookup function absent from the context silences the rule that depends on it.
 */
import { type Dia, diaDaSemana, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { motivoDaAusencia } from '@/escalas/jornada/motivosDeAusencia'

export interface AtestadoOlhado {
  grupoId: string
  motivo: string
  de: Dia
  ate?: Dia | null
  dias: number
  /** Só no atestado de horas. */
  horas?: object | null
  emitidoEm?: Dia | null
  situacao?: string | null
}

type DiaDeFolga = (dia: Dia) => boolean

export interface ContextoDosPadroes {
  hoje: Dia
  outros?: readonly AtestadoOlhado[]
  /** O nome do feriado. */
  ehFeriado?: (dia: Dia) => string | null | undefined
  emFerias?: (dia: Dia) => boolean
  /**
   * Gives one day of slack to the issue date: for an absence starting on the 10th, a paper from
   * the 11th passes and one from the 12th is pointed out.
   */
  turnoNoturno?: boolean
  folgaDaEscala?: DiaDeFolga
  profissionalDe?: (grupoId: string) => string | null | undefined
}

export interface PadraoDoAtestado {
  chave: string
  texto: string
}

/**
 * The certificate under examination is part of the count, so two earlier ones are enough.
 */
const REPETICOES = 3
const DIAS_DO_FREQUENTE = 90
const DIAS_DO_HISTORICO = 365
/**
 * Eight whole weeks, so each weekday weighs the same in the sample.
 */
const DIAS_DA_AMOSTRA = 56
const SEGUNDA = 1
const SEXTA = 5

const deSaude = ({ motivo }: AtestadoOlhado) => motivoDaAusencia(motivo).grupo === 'saude'
/**
 * A missing or invalid ate makes it a one-day certificate.
 */
const fimDe = ({ de, ate }: AtestadoOlhado): Dia => (ehDiaIso(ate) ? ate : de)
const vizinhos = (atestado: AtestadoOlhado): [Dia, Dia] => [somarDias(atestado.de, -1), somarDias(fimDe(atestado), 1)]
const inteiro = ({ horas }: AtestadoOlhado) => !horas
const curto = (atestado: AtestadoOlhado) => inteiro(atestado) && atestado.dias <= 2
/**
 * Thursday and Friday count, because the end is on a Friday; Tuesday and Wednesday do not.
 */
const naPontaDaSemana = (atestado: AtestadoOlhado) =>
  curto(atestado) && (diaDaSemana(atestado.de) === SEGUNDA || diaDaSemana(fimDe(atestado)) === SEXTA)

/** Que parte dos dias de trabalho encosta numa folga só por acaso: no 12x36, todos. */
function taxaDeDiasColadosNaFolga(folgaDaEscala: DiaDeFolga, hoje: Dia): number {
  const deTrabalho = Array.from({ length: DIAS_DA_AMOSTRA }, (_, i) => somarDias(hoje, -1 - i)).filter(
    dia => !folgaDaEscala(dia),
  )
  const colados = deTrabalho.filter(dia => folgaDaEscala(somarDias(dia, -1)) || folgaDaEscala(somarDias(dia, 1)))
  // On a Monday-to-Friday schedule, 16 of the 40 working days touch the weekend, which gives 0.4.
  // With no working day in the sample it returns 1, and that turns 'colado-folga' off.
  return deTrabalho.length ? colados.length / deTrabalho.length : 1
}

type Achado = string | false
type DoAtestado = (este: AtestadoOlhado, contexto: ContextoDosPadroes) => Achado
type DoHistorico = (este: AtestadoOlhado, contexto: ContextoDosPadroes, historico: AtestadoOlhado[]) => Achado

const DO_ATESTADO: Record<string, DoAtestado> = {
  'emenda-feriado'(este, { ehFeriado }) {
    const feriados = vizinhos(este).flatMap(dia => (ehFeriado?.(dia) ? `de ${diaBr(dia)} (${ehFeriado(dia)})` : []))
    return inteiro(este) && feriados.length > 0 && `Encosta no feriado ${feriados.join(' e ')}.`
  },
  'colado-ferias'(este, { emFerias }) {
    if (!inteiro(este) || !emFerias) return false
    const [antes, depois] = vizinhos(este)
    // Holidays just before take precedence, so there is one sentence even when both sides touch.
    if (emFerias(antes)) return `Encosta nas férias (terminam em ${diaBr(antes)}).`
    return emFerias(depois) && `Encosta nas férias (começam em ${diaBr(depois)}).`
  },
  'emitido-depois': ({ de, emitidoEm }, { turnoNoturno }) =>
    ehDiaIso(emitidoEm) &&
    emitidoEm > somarDias(de, turnoNoturno ? 1 : 0) &&
    `O papel foi emitido em ${diaBr(emitidoEm)}, depois do primeiro dia de ausência (${diaBr(de)}). Atestado com data anterior à consulta precisa de explicação do próprio médico no papel.`,
}

const DO_HISTORICO: Record<string, DoHistorico> = {
  'segunda-ou-sexta'(este, _, historico) {
    const naPonta = historico.filter(naPontaDaSemana).length
    const curtos = historico.filter(curto).length
    // Besides the three repetitions, they must be more than half of the short ones: 3 of 5 pass, 3
    // of 6 do not.
    return (
      naPontaDaSemana(este) &&
      naPonta >= REPETICOES &&
      naPonta > curtos / 2 &&
      `${naPonta} dos ${curtos} atestados curtos (até 2 dias) dos últimos 12 meses começam numa segunda ou terminam numa sexta.`
    )
  },
  'colado-folga'(este, { folgaDaEscala, hoje }, historico) {
    if (!folgaDaEscala) return false
    const encosta = (atestado: AtestadoOlhado) =>
      inteiro(atestado) && vizinhos(atestado).some(dia => folgaDaEscala(dia))
    if (!encosta(este)) return false
    const acaso = taxaDeDiasColadosNaFolga(folgaDaEscala, hoje)
    const colados = historico.filter(encosta).length
    const inteiros = historico.filter(inteiro).length
    // The share must be at least twice what chance would give, capped at 90%. With 0.4 by chance
    // it takes 80%: 4 of 5 pass, 3 of 5 do not. From 0.5 up, touching a day off says nothing.
    // inteiros is not zero here, since este itself is in it.
    return (
      acaso < 0.5 &&
      colados >= REPETICOES &&
      colados / inteiros >= Math.min(0.9, 2 * acaso) &&
      `${colados} dos ${inteiros} atestados dos últimos 12 meses encostam na folga da escala (por acaso, nesta escala, seriam uns ${Math.round(acaso * 100)}%).`
    )
  },
  'mesmo-profissional'(este, { profissionalDe }, historico) {
    const quem = profissionalDe?.(este.grupoId)
    // Without a known professional the count is zero, so certificates lacking one are not matched
    // to each other.
    const dele = quem ? historico.filter(({ grupoId }) => profissionalDe?.(grupoId) === quem).length : 0
    return dele >= REPETICOES && `São ${dele} atestados deste profissional nos últimos 12 meses.`
  },
  // The certificate itself has to be recent too, or an old one would be marked because of newer
  // ones.
  frequente(este, { hoje }, historico) {
    const recente = (atestado: AtestadoOlhado) =>
      inteiro(atestado) && atestado.de >= somarDias(hoje, -DIAS_DO_FREQUENTE)
    const recentes = historico.filter(recente).length
    return (
      recente(este) &&
      recentes >= REPETICOES &&
      `${recentes} atestados de dia inteiro nos últimos ${DIAS_DO_FREQUENTE} dias.`
    )
  },
}

/** Fatos para o DP olhar, nunca um veredito. */
export function padroesDoAtestado(este: AtestadoOlhado, contexto: ContextoDosPadroes): PadraoDoAtestado[] {
  const { hoje, outros = [] } = contexto
  if (!ehDiaIso(este.de) || !ehDiaIso(hoje) || !deSaude(este)) return []
  const desde = somarDias(hoje, -DIAS_DO_HISTORICO)
  const doAno = outros.filter(({ de }) => ehDiaIso(de) && desde <= de && de <= hoje)
  // este goes in once, at the head, even if refused; its own copy in outros is dropped by grupoId.
  // Other refused certificates do not count.
  const historico = [este, ...doAno.filter(o => o.grupoId !== este.grupoId && o.situacao !== 'recusado' && deSaude(o))]
  // A certificate more than 365 days old skips the history rules, whose counts cover only the
  // period since desde.
  const regras: Record<string, DoHistorico> = { ...DO_ATESTADO, ...(este.de >= desde && DO_HISTORICO) }
  return Object.entries(regras).flatMap(([chave, regra]) => {
    const texto = regra(este, contexto, historico)
    return texto ? { chave, texto } : []
  })
}
