/*
 * Works out the night and overtime parameters that apply to a person, starting from the company's
 * base and replacing each value that a clause or an agreement table provides. Clauses in force are
 * turned into a request that also says where each field came from; each field is then searched,
 * checked against its legal or plausible limit and applied. Alongside the numbers come the reasons
 * for each difference from the base and warnings about values that payroll can't use as typed.
 * adicionaisPelaRegua wraps this for a whole month and remembers the answer per case.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { ehTempoParcial } from '@/cadastro/vinculo'
import type { Mes } from '@/data/calendario/dias'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { somaDe } from '@/data/empresa/somaDe'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'
import { horarioDosMinutos } from '@/escalas/jornada/horas'
import {
  normalizarParametrosNoturno,
  type ParametrosNoturno,
  PERCENTUAL_MINIMO_NOTURNO,
} from '@/folha/adicionais/adicionalNoturno'
import {
  normalizarParametrosHoraExtra,
  type ParametrosHoraExtra,
  PERCENTUAL_MINIMO_HORA_EXTRA,
} from '@/folha/adicionais/horaExtra'
import { divisorDaPessoa, formatarHorasDecimais } from '@/folha/adicionais/valorDaHora'
import type { AdicionaisDaVersao } from '../instrumentos'
import type { ConvencaoDaBiblioteca } from '../tipos'
import { adicionaisDaTabela, type Biblioteca, daBiblioteca, numeroDigitado } from './biblioteca'
import { chaveLigada } from './chaves'
import { type ClausulasEmVigor, nomeDoCampoPelaRegua } from './clausulasEfetivas'
import type { ReguaSindical } from './registro'
import { casoNaRegua, clausulasDaPessoaNaData } from './reguaDaPessoa'
import { CAMPOS_ADICIONAIS, type CampoAdicional, ROTULOS_DOS_ADICIONAIS, temValor } from './temas'
import type { ConfigDaRegua, PessoaDaRegua, PostoDaRegua } from './tipos'

/**
 * Both ends are accepted: 150 and 240 pass, 149 and 241 don't.
 */
const DIVISOR_PLAUSIVEL = { de: 150, ate: 240 }

/**
 * Only produces the message; the correction it announces is made in adicionaisEfetivos. A blank or
 * non-numeric value gives no warning here.
 */
export function alertaDoAdicional(campo: CampoAdicional, digitado: unknown): string | null {
  const valor = numeroDigitado(digitado)
  if (valor === null) return null
  if (campo === 'noturnoPercentual' && valor < PERCENTUAL_MINIMO_NOTURNO)
    return 'Abaixo do mínimo da lei (20%, CLT art. 73): a folha vai usar 20%.'
  if ((campo === 'horaExtraComumPct' || campo === 'horaExtraDomingoFeriadoPct') && valor < PERCENTUAL_MINIMO_HORA_EXTRA)
    return 'Abaixo do mínimo da lei (50%, CF art. 7º XVI): a folha vai usar 50%.'
  if (campo === 'divisor12x36' && (valor < DIVISOR_PLAUSIVEL.de || valor > DIVISOR_PLAUSIVEL.ate))
    return 'Divisor fora do plausível (150 a 240): a folha vai usar o de Parâmetros DP.'
  return null
}

export interface BaseDosAdicionais {
  noturno: ParametrosNoturno
  extra: ParametrosHoraExtra
}

export const baseDosAdicionais = (config: Pick<ParametrosDoDp, 'noturno' | 'horaExtra'>): BaseDosAdicionais => ({
  noturno: normalizarParametrosNoturno(config.noturno),
  extra: normalizarParametrosHoraExtra(config.horaExtra),
})

/** Os da empresa ou da convenção, pela hora de quem trabalha estas por semana: uma vez só, ou as de cada dia do mês em que mudaram. */
export function comAHoraDaPessoa(
  adicionais: BaseDosAdicionais,
  ...horasPorSemana: (number | null)[]
): BaseDosAdicionais {
  // Without part-time hours the same object is returned, not a copy. An empty list also leaves
  // here, before the division by its length.
  if (!horasPorSemana.some(ehTempoParcial)) return adicionais
  // With several values the divisor is their average: days that resolve to 220 and 110 give (220 +
  // 110) / 2 = 165. Percentages and the night range stay untouched.
  const comDivisor = <P extends { divisorHoras: number }>(parametros: P): P => ({
    ...parametros,
    divisorHoras:
      somaDe(horasPorSemana, horas => divisorDaPessoa(parametros.divisorHoras, horas)) / horasPorSemana.length,
  })
  return { noturno: comDivisor(adicionais.noturno), extra: comDivisor(adicionais.extra) }
}

export interface AdicionaisEfetivos extends BaseDosAdicionais {
  /** Uma linha para cada parâmetro que ficou diferente da base. */
  porque: string[]
  avisos: string[]
}

interface OrigemDosAdicionais {
  nomeDoCampo?: Partial<Record<CampoAdicional, string>>
  bibliotecaDeBase?: ConvencaoDaBiblioteca | null
  semTabelaDoAcordo?: CampoAdicional[]
}

/** Onde dois acordos discordam, a tabela de um deles não desempata. */
const camposSemTabelaDoAcordo = ({ acordos }: ClausulasEmVigor): CampoAdicional[] =>
  CAMPOS_ADICIONAIS.filter(campo => acordos?.conflitos.some(conflito => conflito.campo === `adicionais.${campo}`))

function origemDosAdicionais(emVigor: ClausulasEmVigor, convencoes: Biblioteca): OrigemDosAdicionais {
  const { soma, acordos } = emVigor
  // With neither a sum nor agreements there is a single source, so procurar falls back to
  // instrumentoNome and has no second table to consult.
  if (!soma && !acordos) return {}
  const nomes = CAMPOS_ADICIONAIS.flatMap(campo => {
    const tema = `adicionais.${campo}` as const
    // Only fields with a recorded origin get a name of their own; the others are credited to
    // instrumentoNome.
    return soma?.origem[tema] || acordos?.deQuem[tema] ? [[campo, nomeDoCampoPelaRegua(emVigor, tema)]] : []
  })
  const semTabelaDoAcordo = camposSemTabelaDoAcordo(emVigor)
  return {
    nomeDoCampo: Object.fromEntries(nomes),
    bibliotecaDeBase: daBiblioteca(convencoes, soma?.bibliotecaDaConvencao),
    ...(semTabelaDoAcordo.length && { semTabelaDoAcordo }),
  }
}

interface PedidoDosAdicionais extends OrigemDosAdicionais {
  clausula: AdicionaisDaVersao | null
  biblioteca: ConvencaoDaBiblioteca | null
  instrumentoNome: string
  tipoJornada: string | null | undefined
  base: BaseDosAdicionais
}

/** A cláusula; sem ela, a tabela do instrumento; sem esta, a da convenção que o completa. */
function procurar<Campo extends CampoAdicional>(pedido: PedidoDosAdicionais, campo: Campo) {
  const { clausula, biblioteca, bibliotecaDeBase, semTabelaDoAcordo, nomeDoCampo, instrumentoNome } = pedido
  // A field in dispute between agreements skips the instrument's own table, but the table of the
  // agreement that completes it is still consulted.
  const tabelas = [semTabelaDoAcordo?.includes(campo) ? null : biblioteca, bibliotecaDeBase]
  // The tables carry no overtime percentages (see adicionaisDaTabela), so those two fields can
  // only come from a clause or stay at the base.
  return [
    { valor: clausula?.[campo], de: nomeDoCampo?.[campo] ?? instrumentoNome },
    ...tabelas.map(tabela => ({ valor: adicionaisDaTabela(tabela)[campo], de: `tabela de ${tabela?.nome}` })),
  ].find(({ valor }) => temValor(valor))
}

function faixaNoturna({ biblioteca, bibliotecaDeBase }: PedidoDosAdicionais) {
  // Start and end must come from the same table. One that has only one of them, or the same time
  // for both, is skipped whole, so ranges from two agreements are not mixed.
  for (const tabela of [biblioteca, bibliotecaDeBase]) {
    const inicioMin = minutosDoHorario(tabela?.noturno?.inicio)
    const fimMin = minutosDoHorario(tabela?.noturno?.fim)
    if (inicioMin !== null && fimMin !== null && inicioMin !== fimMin) return { inicioMin, fimMin, de: tabela?.nome }
  }
  return null
}

function adicionaisEfetivos(pedido: PedidoDosAdicionais): AdicionaisEfetivos {
  // Copies, because the base is shared by all the people of the month and the assignments below
  // would otherwise leak from one person to the next.
  const noturno = { ...pedido.base.noturno }
  const extra = { ...pedido.base.extra }
  const [porque, avisos]: [string[], string[]] = [[], []]

  /** `ler` dá nulo ao valor que a folha não pode usar. */
  function valer<T>(
    campo: CampoAdicional,
    daBase: T,
    ler: (valor: unknown) => T | null,
    dizer: (valor: T) => string,
  ): T {
    const achado = procurar(pedido, campo)
    if (!achado) return daBase
    const rotulo = ROTULOS_DOS_ADICIONAIS[campo]
    // The warning looks at the value as found, before `ler` raises or rejects it, so the user
    // learns that the typed number wasn't the one used.
    const alerta = alertaDoAdicional(campo, achado.valor)
    if (alerta) avisos.push(`${rotulo} (${achado.de}) — ${alerta}`)
    // `??` and not `||`: a false read from a clause, such as no reduced night hour, is a valid
    // answer and must not fall back to the base.
    const valor = ler(achado.valor) ?? daBase
    if (valor !== daBase) porque.push(`${rotulo.toLowerCase()}: ${dizer(valor)} (${achado.de})`)
    return valor
  }
  // A number below the minimum is raised to it: 15 with a minimum of 20 becomes 20. The minimum
  // applies only to a value that was found; when nothing is found, valer returns the base as it
  // stands.
  const percentual = (campo: CampoAdicional, daBase: number, minimo: number) =>
    valer(
      campo,
      daBase,
      valor => (numeroDigitado(valor) === null ? null : Math.max(minimo, Number(valor))),
      valor => `${formatarHorasDecimais(valor)}%`,
    )

  noturno.percentual = percentual('noturnoPercentual', noturno.percentual, PERCENTUAL_MINIMO_NOTURNO)
  noturno.horaReduzida = valer('horaNoturnaReduzida', noturno.horaReduzida, Boolean, sim => (sim ? 'sim' : 'não'))
  const faixa = faixaNoturna(pedido)
  // A range equal to the base is not reported as a difference.
  if (faixa && (faixa.inicioMin !== noturno.inicioMin || faixa.fimMin !== noturno.fimMin)) {
    const { de, inicioMin, fimMin } = faixa
    Object.assign(noturno, { inicioMin, fimMin })
    porque.push(`faixa noturna: ${horarioDosMinutos(inicioMin)} às ${horarioDosMinutos(fimMin)} (tabela de ${de})`)
  }
  // Must be settled before Sunday, which uses it as its minimum. With a common rate of 70, a
  // Sunday clause of 60 is raised to 70 inside percentual; a Sunday base of 60 with no clause
  // comes back untouched and is raised by the outer Math.max.
  extra.percentualComum = percentual('horaExtraComumPct', extra.percentualComum, PERCENTUAL_MINIMO_HORA_EXTRA)
  // Como em Parâmetros DP, o domingo nunca vale menos que o dia comum.
  extra.percentualDomingoFeriado = Math.max(
    extra.percentualComum,
    percentual('horaExtraDomingoFeriadoPct', extra.percentualDomingoFeriado, extra.percentualComum),
  )

  // On other shift families the divisor and the holiday rule are not even searched, so a 12x36
  // clause neither changes nor warns about those people.
  if (familiaDaEscala(pedido.tipoJornada).horasDoPlantao === 12) {
    // An implausible divisor is dropped rather than clamped: 260 gives a warning and the base
    // divisor stays.
    const plausivel = (valor: unknown) => (alertaDoAdicional('divisor12x36', valor) ? null : numeroDigitado(valor))
    for (const parametros of [noturno, extra])
      parametros.divisorHoras = valer('divisor12x36', parametros.divisorHoras, plausivel, formatarHorasDecimais)
    extra.regra12x36 = valer(
      'feriado12x36',
      extra.regra12x36,
      regra => regra === 'como-dia-comum',
      comum => (comum ? 'a extra vale como a de dia comum' : 'a extra vale como a de feriado'),
    )
  }
  // The divisor is applied to both night and overtime, which can write the same line twice; the
  // Set keeps one.
  return { noturno, extra, porque: [...new Set(porque)], avisos: [...new Set(avisos)] }
}

export const adicionaisDasClausulas = (
  emVigor: ClausulasEmVigor,
  convencoes: Biblioteca,
  tipoJornada: string | null | undefined,
  base: BaseDosAdicionais,
): AdicionaisEfetivos =>
  adicionaisEfetivos({
    clausula: emVigor.clausulas.adicionais ?? null,
    biblioteca: daBiblioteca(convencoes, emVigor.clausulas.bibliotecaConvencaoId),
    instrumentoNome: emVigor.instrumentoNome,
    tipoJornada,
    base,
    ...origemDosAdicionais(emVigor, convencoes),
  })

interface MesNaRegua {
  regua: ReguaSindical | null
  config: ConfigDaRegua
  competencia: Mes
  postosById: ReadonlyMap<string, PostoDaRegua>
  convencoes: Biblioteca
  base: BaseDosAdicionais
}

/** O noturno e a hora extra de cada um, pelas cláusulas do primeiro dia do mês. */
export function adicionaisPelaRegua({ regua, config, competencia, postosById, convencoes, base }: MesNaRegua) {
  // Null means the régua doesn't govern this month for anyone. The returned function can also give
  // null for one person, when no clauses are in force for them, so callers have two cases to
  // handle.
  if (!regua || !chaveLigada(config, competencia)) return null
  const data = `${competencia.slice(0, 7)}-01`
  const lembrar = criarMemoria<AdicionaisEfetivos | null>()
  return (pessoa: PessoaDaRegua, postoId: string | null | undefined, tipoJornada: string | null | undefined) =>
    lembrar(`${casoNaRegua(pessoa, postoId, data)}\n${tipoJornada}`, () => {
      const posto = postosById.get(postoId ?? '') ?? null
      const emVigor = clausulasDaPessoaNaData({ config, regua, pessoa, posto, data, convencoes })
      return emVigor && adicionaisDasClausulas(emVigor, convencoes, tipoJornada, base)
    })
}
