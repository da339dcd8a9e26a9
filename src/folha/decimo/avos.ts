import { type Dia, ehDiaIso, montarDia, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { MESES_CURTOS } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { type Ausencia, diasDeFalta } from '@/escalas/jornada/ausenciasPorDia'

export interface ContratoNoAno {
  ano: number
  admissao?: Dia | null
  desligamento?: Dia | null
}

/** Um afastamento do ano, com dias que a empresa não paga, ou que a guia lhe devolve. */
export interface AfastamentoNoAno {
  inicio: Dia
  /** Nulo enquanto não há volta. */
  fim: Dia | null
  /** Na licença-maternidade, e depois de um acidente de trabalho (Súmula 46 do TST), os meses contam como trabalhados. */
  tipo: 'inss' | 'acidente' | 'licenca' | 'maternidade'
  /** Quantos, em cada mês. */
  dias: Readonly<Record<number, number>>
}

export interface AnoDeContrato extends ContratoNoAno {
  mesesSemAvo?: readonly number[]
  afastamentos?: readonly AfastamentoNoAno[]
}

/** Lei 4.090, art. 1º, § 2º: a fração de 15 dias vale o mês inteiro. */
const DIAS_DO_AVO = 15

export const MESES_DO_ANO = Array.from({ length: 12 }, (_, i) => i + 1)
export const nomeDoMes = (mes: number): string => MESES_CURTOS[mes - 1] ?? ''
export const mesDe = (dia: Dia): number => Number(dia.slice(5, 7))

const diaDe = (dia: Dia): number => Number(dia.slice(8, 10))
const fimDoMes = (ano: number, mes: number): Dia => ultimoDiaDoMes(montarDia(ano, mes, 1).slice(0, 7))

/** O pedaço do ano em que houve contrato; nulo, se não houve. */
export function tempoDeCasaNoAno({ ano, admissao, desligamento }: ContratoNoAno): { de: Dia; ate: Dia } | null {
  const primeiro = montarDia(ano, 1, 1)
  const ultimo = montarDia(ano, 12, 31)
  const de = ehDiaIso(admissao) && admissao > primeiro ? admissao : primeiro
  const ate = ehDiaIso(desligamento) && desligamento < ultimo ? desligamento : ultimo
  return de <= ate ? { de, ate } : null
}

/** Dos meses com quinze dias de contrato, os que a empresa pagou e os que um afastamento lhe tirou. */
export function mesesDeContrato(contrato: AnoDeContrato): { pagos: number[]; afastados: number[] } {
  const tempo = tempoDeCasaNoAno(contrato)
  if (!tempo) return { pagos: [], afastados: [] }
  const [primeiro, ultimo] = [mesDe(tempo.de), mesDe(tempo.ate)]
  const diasNoMes = (mes: number) =>
    diaDe(mes === ultimo ? tempo.ate : fimDoMes(contrato.ano, mes)) - (mes === primeiro ? diaDe(tempo.de) : 1) + 1
  const queTiram = (contrato.afastamentos ?? []).filter(({ tipo }) => tipo === 'inss' || tipo === 'licenca')
  const meses = MESES_DO_ANO.slice(primeiro - 1, ultimo).filter(mes => diasNoMes(mes) >= DIAS_DO_AVO)
  const pagos = meses.filter(mes => diasNoMes(mes) - somaDe(queTiram, ({ dias }) => dias[mes] ?? 0) >= DIAS_DO_AVO)
  return { pagos, afastados: meses.filter(mes => !pagos.includes(mes)) }
}

export function avosDoDecimo(contrato: AnoDeContrato) {
  if (!tempoDeCasaNoAno(contrato)) return { avos: 0, detalhe: 'sem tempo de casa neste ano' }
  const { pagos, afastados } = mesesDeContrato(contrato)
  const perdidos = pagos.filter(mes => contrato.mesesSemAvo?.includes(mes)).length
  const avos = pagos.length - perdidos
  const porAfastamento = afastados.length
    ? ` — ${afastados.length} mês(es) sem avo por afastamento (Lei 4.090 §2º)`
    : ''
  const porFaltas = perdidos ? ` — ${perdidos} mês(es) sem avo por 15 faltas ou mais (Lei 4.090 §2º)` : ''
  return { avos, detalhe: `${avos}/12 avos${porAfastamento}${porFaltas}` }
}

/** Das ausências de uma pessoa. */
export function mesesSemAvoPorFaltas(ausencias: readonly Ausencia[], ano: number): number[] {
  const faltas = diasDeFalta(ausencias).filter(dia => dia.startsWith(`${ano}-`))
  return MESES_DO_ANO.filter(mes => faltas.filter(dia => mesDe(dia) === mes).length >= DIAS_DO_AVO)
}

export interface PeriodoDaMediaDoDecimo {
  de: Dia
  ate: Dia
  /** Os meses seguidos que contam: o afastamento parte o ano em dois. */
  trechos: Periodo[]
  meses: number
  mesesEmAberto: number
  aviso: string | null
}

const semMedia = (aviso: string, mesesEmAberto = 0) => ({
  de: '',
  ate: '',
  trechos: [],
  meses: 0,
  mesesEmAberto,
  aviso,
})

function ultimoMesEncerrado(ano: number, hoje: unknown): number {
  if (!ehDiaIso(hoje) || hoje > montarDia(ano, 12, 31)) return 12
  return hoje < montarDia(ano, 1, 1) ? 0 : mesDe(hoje) - 1
}

/** Os meses seguidos, de cada vez. */
function emTrechos(ano: number, meses: readonly number[]): Periodo[] {
  const comecos = meses.filter(mes => !meses.includes(mes - 1))
  const fins = meses.filter(mes => !meses.includes(mes + 1))
  return comecos.map((mes, i) => ({ de: montarDia(ano, mes, 1), ate: fimDoMes(ano, fins[i]!) }))
}

/** Os que um acidente de trabalho ou a licença-maternidade levaram fazem avo, mas não têm horas: baixariam a média. */
const mesesTrabalhados = ({ afastamentos = [], ...contrato }: AnoDeContrato): number[] =>
  mesesDeContrato({ ...contrato, afastamentos: afastamentos.map(um => ({ ...um, tipo: 'inss' })) }).pagos

/** A média dos variáveis sai dos meses de trabalho que já terminaram: os de afastamento baixariam duas vezes o que se recebe. */
export function periodoDaMediaDoDecimo(contrato: AnoDeContrato & { hojeISO?: Dia }): PeriodoDaMediaDoDecimo {
  const { ano, hojeISO } = contrato
  if (!tempoDeCasaNoAno(contrato)) return semMedia('Sem tempo de casa neste ano.')
  const comAvo = mesesDeContrato(contrato).pagos
  const trabalhados = mesesTrabalhados(contrato)
  const encerrados = trabalhados.filter(mes => mes <= ultimoMesEncerrado(ano, hojeISO))
  const [primeiro, ultimo] = [encerrados[0], encerrados.at(-1)]
  const mesesEmAberto = trabalhados.length - encerrados.length
  if (!comAvo.length) return semMedia('Nenhum mês com avo neste ano.')
  if (!trabalhados.length) return semMedia('A pessoa esteve afastada o ano todo: não há média de variáveis a somar.')
  if (!primeiro || !ultimo)
    return semMedia(
      'Nenhum mês do contrato neste ano terminou ainda: não há média de variáveis a somar por enquanto.',
      mesesEmAberto,
    )

  const meses = encerrados.length
  const usados = `${nomeDoMes(primeiro)}–${nomeDoMes(ultimo)} (${pluralizar(meses, 'mês encerrado', 'meses encerrados')})`
  const abertos =
    mesesEmAberto === 1
      ? `${nomeDoMes(trabalhados.at(-1)!)} ainda não terminou, e a diferença acerta-se em janeiro, reabrindo o 13º completo.`
      : `${mesesEmAberto} meses ainda não terminaram. Os que acabarem antes entram no 13º completo; a diferença de dezembro acerta-se em janeiro, reabrindo-o.`
  const aviso = mesesEmAberto ? `A média dos variáveis usa ${usados}; ${abertos}` : null
  const trechos = emTrechos(ano, encerrados)
  return { de: trechos[0]!.de, ate: trechos.at(-1)!.ate, trechos, meses, mesesEmAberto, aviso }
}
