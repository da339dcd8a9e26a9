import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { lembrando } from '@/data/texto/lembrando'
import { DIAS_DA_SEMANA, diasDeTrabalhoDaSemana, normalizarEscalaSemanal } from '../jornada/diasDaEscalaSemanal'
import { minutosDoHorario } from '../jornada/escala'
import { ESCALA_ESPECIAL, familiaDaEscala } from '../jornada/familiaDaEscala'
import { funcaoNormalizada } from '../jornada/funcaoDoPosto'
import { MINUTOS_DO_DIA } from '../jornada/horas'
import { folgaNaData, jornadaNaData } from '../jornada/jornadaPorData'
import { entradaNoTurno, turnosDaLinha } from '../jornada/turnosDe12Horas'
import type { LinhaPrevista, Lotacao } from '../tipos'
import { horasDoTurno } from './turno'

export const SEM_CARGO = 'Sem cargo'

export interface LinhaDeCobertura {
  funcao: string
  rotulo: string
  /** A ordem em que o contrato as pede; nulo para quem não cabe em linha nenhuma. */
  indice: number | null
  horaInicio?: string
  horaFim?: string
  contaTambem?: string[]
  previsto: number
  real: number
  vago: number
}

export interface CargosDiferentes {
  cargos: string[]
  funcoes: string[]
}

type Funcoes = Pick<LinhaPrevista, 'funcao' | 'contaTambem'>

const lerFuncao = lembrando(funcao => ({ chave: funcao === SEM_CARGO ? '' : funcaoNormalizada(funcao) }))
const chaveDe = (funcao: string | null | undefined): string => lerFuncao(funcao ?? '').chave

/** Quem não tem cargo na ficha serve a qualquer linha. */
function contaNaLinha({ funcao, contaTambem }: Funcoes, chave: string): boolean {
  return !chave || chaveDe(funcao) === chave || !!contaTambem?.some(outra => chaveDe(outra) === chave)
}

export const contaNoPosto = (previstos: readonly Funcoes[], cargo: string | null | undefined): boolean =>
  previstos.some(linha => contaNaLinha(linha, chaveDe(cargo)))

/** Os cargos da equipe que não contam em linha nenhuma: outro serviço, ou o mesmo com outro nome, e só a gente sabe qual. */
export function cargosDeFora(
  previstos: readonly Funcoes[],
  cargosDaEquipe: readonly (string | null | undefined)[],
): CargosDiferentes | null {
  const distintos = (textos: readonly (string | null | undefined)[]) =>
    [...new Set(textos.filter(chaveDe).map(texto => texto!.trim()))].sort(compararTexto)
  const cargos = distintos(cargosDaEquipe).filter(cargo => !contaNoPosto(previstos, cargo))
  if (!previstos.length || !cargos.length) return null
  return { cargos, funcoes: distintos(previstos.map(({ funcao }) => funcao)) }
}

/** Quando nenhum cargo da equipe é uma função do contrato, o mais provável é que só os nomes difiram. */
export const cargosDiferentes = (
  previstos: readonly Funcoes[],
  cargosDaEquipe: readonly (string | null | undefined)[],
): CargosDiferentes | null =>
  cargosDaEquipe.some(cargo => chaveDe(cargo) && contaNoPosto(previstos, cargo))
    ? null
    : cargosDeFora(previstos, cargosDaEquipe)

/** Quanta gente a linha comprou. */
export const contratados = ({ quantidade }: Pick<LinhaPrevista, 'quantidade'>): number =>
  Math.max(0, Math.floor(Number(quantidade)) || 0)

const lerEscala = lembrando(escala => {
  const diasDaSemana = diasDeTrabalhoDaSemana(escala)
  if (diasDaSemana) return { diasDaSemana, trabalhados: diasDaSemana.length, ciclo: DIAS_DA_SEMANA.length }
  const { corridas, cicloDias } = familiaDaEscala(/^Ciclo/.test(escala) ? escala : normalizarEscalaSemanal(escala))
  const trabalhados = corridas?.reduce((soma, dias, i) => soma + (i % 2 ? 0 : dias), 0)
  return { diasDaSemana, trabalhados: trabalhados ?? 1, ciclo: cicloDias ?? 1 }
})
const lerDiaDaSemana = lembrando(diaDaSemana)

/**
 * A linha conta gente contratada: num 12x36 de duas pessoas, o posto pede uma por dia. No feriado em que o posto abre, a de dias da
 * semana não pede ninguém, a não ser que seja de todos os dias.
 */
export function quantidadeNoDia(linha: LinhaPrevista, dia: Dia, feriado = false): number {
  const total = contratados(linha)
  const { diasDaSemana, trabalhados, ciclo } = lerEscala(linha.escala ?? '')
  if (diasDaSemana && !linha.todosOsDias) return !feriado && diasDaSemana.includes(lerDiaDaSemana(dia)) ? total : 0
  return total && Math.max(1, Math.floor((total * trabalhados) / ciclo))
}

/** Com menos de duas duplas, não há quem cubra os dois turnos de um dia inteiro. */
const GENTE_PARA_DOIS_TURNOS = 4

/** Um dia inteiro em plantões de 12 horas pede gente de dia e gente à noite. */
function porTurno(linha: LinhaPrevista, pede: number): [LinhaPrevista, number][] {
  const turnos = contratados(linha) < GENTE_PARA_DOIS_TURNOS ? null : turnosDaLinha(linha)
  if (!turnos) return [[linha, pede]]
  return turnos.map(({ horaEntrada, horaSaida }, i) => [
    { ...linha, horaInicio: horaEntrada, horaFim: horaSaida },
    Math.floor((pede + 1 - i) / 2),
  ])
}

function linhasPedindo(previstos: readonly LinhaPrevista[], pede: (linha: LinhaPrevista) => number) {
  const linhas = previstos.flatMap(linha => porTurno(linha, pede(linha)))
  return linhas.map(([linha, previsto], indice): LinhaDeCobertura => {
    const { funcao, horaInicio, horaFim, contaTambem } = linha
    const repetida = linhas.some(([outra]) => outra !== linha && chaveDe(outra.funcao) === chaveDe(funcao))
    const distincao = repetida && (horaInicio && horaFim ? `${horaInicio}–${horaFim}` : linha.escala)
    return {
      funcao,
      rotulo: distincao ? `${funcao} ${distincao}` : funcao,
      indice,
      horaInicio,
      horaFim,
      ...(contaTambem?.length && { contaTambem }),
      previsto,
      real: 0,
      vago: previsto,
    }
  })
}

export interface PessoaDaEquipe {
  lotada: Lotacao
  funcao: string | null | undefined
}

/** Uma linha de "Escala Especial" não diz os dias: di-los a escala de quem é dela. */
export const temOsDiasDeQuemEDela = ({ escala, todosOsDias }: LinhaPrevista): boolean =>
  !todosOsDias && normalizarEscalaSemanal(escala) === normalizarEscalaSemanal(ESCALA_ESPECIAL)

/**
 * O que cada linha pede neste dia, sabendo-se de quem são os lugares. Só muda a de "Escala Especial": pede quem, dos seus, tem este dia
 * na escala, venha ou não, e os lugares que não são de ninguém; no feriado, só estes. Nunca mais do que comprou.
 */
export function quantidadeComAEquipe(
  previstos: readonly LinhaPrevista[],
  equipe: readonly PessoaDaEquipe[],
  dia: Dia,
  feriado = false,
): (linha: LinhaPrevista) => number {
  const pelaLinha = (linha: LinhaPrevista) => quantidadeNoDia(linha, dia, feriado)
  const especiais = previstos.filter(temOsDiasDeQuemEDela)
  if (!especiais.length) return pelaLinha
  const outras = previstos.filter(linha => !especiais.includes(linha))
  const lugares = new Map(previstos.map(linha => [linha, linhasPedindo([linha], contratados)]))
  const [dasEspeciais, todos] = [especiais, [...outras, ...especiais]].map(linhas =>
    linhas.flatMap(linha => lugares.get(linha)!),
  ) as [LinhaDeCobertura[], LinhaDeCobertura[]]
  const pessoas = equipe.map(({ lotada, funcao }) => {
    const jornada = jornadaNaData(lotada, dia)
    const especial = familiaDaEscala(jornada.tipoJornada).tipo === ESCALA_ESPECIAL
    return { funcao, horaEntrada: entradaNoTurno(jornada), especial, trabalha: !folgaNaData(lotada, dia, false) }
  })
  // De duas linhas com a mesma função e as mesmas horas, cada pessoa é da que tem a escala dela.
  const daEscala = pessoas.filter(({ especial }) => especial)
  const lugarDe = ocupar(todos, daEscala, lugar => dasEspeciais.includes(lugar))
  const porPor = pessoas.filter(pessoa => !lugarDe.has(pessoa))
  for (const [pessoa, lugar] of ocupar(todos, porPor)) lugarDe.set(pessoa, lugar)
  return linha => {
    if (!especiais.includes(linha)) return pelaLinha(linha)
    const lugar = lugares.get(linha)![0]!
    const trabalham = pessoas.filter(pessoa => pessoa.trabalha && lugarDe.get(pessoa) === lugar).length
    return Math.min(lugar.previsto, lugar.vago + (feriado ? 0 : trabalham))
  }
}

/** Todas as linhas, ainda sem ninguém, com o que cada uma pede neste dia; nada, antes de `inicio`. */
export function linhasDoDia(
  previstos: readonly LinhaPrevista[],
  dia: Dia,
  { inicio = '', feriado, equipe }: { inicio?: Dia; feriado?: boolean; equipe?: readonly PessoaDaEquipe[] } = {},
): LinhaDeCobertura[] {
  const pede = equipe
    ? quantidadeComAEquipe(previstos, equipe, dia, feriado)
    : (linha: LinhaPrevista) => quantidadeNoDia(linha, dia, feriado)
  return linhasPedindo(previstos, linha => (dia < inicio ? 0 : pede(linha)))
}

/** Todas as linhas, ainda sem ninguém, pedindo a equipe inteira que o contrato comprou. */
export const linhasDaEquipe = (previstos: readonly LinhaPrevista[]): LinhaDeCobertura[] =>
  linhasPedindo(previstos, contratados)

export interface PessoaNoEfetivo {
  funcao: string | null | undefined
  horaEntrada?: string | null
}

const FOLGA_DO_HORARIO_MIN = 120

/** Pelo lado mais curto do relógio; nulo sem um dos dois. */
export function minutosEntreHorarios(a: string | null | undefined, b: string | null | undefined): number | null {
  const de = minutosDoHorario(a)
  const ate = minutosDoHorario(b)
  return de === null || ate === null ? null : Math.min(Math.abs(de - ate), MINUTOS_DO_DIA - Math.abs(de - ate))
}

/** As linhas que a pessoa pode ocupar, da melhor para a pior: quem sobra de dia não tapa o buraco da noite. */
function linhasPossiveis(linhas: readonly LinhaDeCobertura[], { funcao, horaEntrada }: PessoaNoEfetivo) {
  const chave = chaveDe(funcao)
  const servem = linhas.filter(linha => contaNaLinha(linha, chave))
  if (servem.length < 2) return servem
  const medidas = servem.map(linha => ({ linha, longe: minutosEntreHorarios(horaEntrada, linha.horaInicio) }))
  const maisPerto = Math.min(...medidas.map(({ longe }) => longe ?? MINUTOS_DO_DIA))
  const propria = (linha: LinhaDeCobertura) => Number(chaveDe(linha.funcao) === chave)
  return medidas
    .filter(({ longe }) => longe === null || longe <= maisPerto + FOLGA_DO_HORARIO_MIN)
    .sort((a, b) => propria(b.linha) - propria(a.linha) || (a.longe ?? maisPerto) - (b.longe ?? maisPerto))
    .map(({ linha }) => linha)
}

/** Põe cada pessoa numa das linhas, e diz em qual; não diz nada de quem não cabe em nenhuma. */
function ocupar<P extends PessoaNoEfetivo>(
  linhas: readonly LinhaDeCobertura[],
  pessoas: readonly P[],
  serve: (linha: LinhaDeCobertura) => boolean = () => true,
): Map<P, LinhaDeCobertura> {
  // Quem só serve a uma linha escolhe primeiro.
  const escolhas = pessoas
    .map(pessoa => ({ pessoa, possiveis: linhasPossiveis(linhas, pessoa).filter(serve) }))
    .sort((a, b) => a.possiveis.length - b.possiveis.length)
  const lugarDe = new Map<P, LinhaDeCobertura>()
  for (const { pessoa, possiveis } of escolhas) {
    const linha = possiveis.find(({ vago }) => vago) ?? possiveis.find(({ previsto }) => previsto) ?? possiveis[0]
    if (!linha) continue
    linha.real++
    linha.vago = Math.max(0, linha.previsto - linha.real)
    lugarDe.set(pessoa, linha)
  }
  return lugarDe
}

/** Quem fica a mais depois de cada vaga ter a sua pessoa. */
export function quemSobraDasVagas<P extends PessoaNoEfetivo>(
  linhas: readonly LinhaDeCobertura[],
  pessoas: readonly P[],
): P[] {
  const abertas = linhas.map(linha => ({ ...linha }))
  return pessoas.filter(pessoa => {
    const linha = linhasPossiveis(abertas, pessoa).find(({ vago }) => vago)
    if (linha) linha.vago--
    return !linha
  })
}

/** O que o dia pede com estes reforços: um a mais, cada um, na linha dele. Sem linhas, o posto não pede ninguém. */
export function linhasComReforcos(
  linhas: readonly LinhaDeCobertura[],
  reforcos: readonly PessoaNoEfetivo[],
): readonly LinhaDeCobertura[] {
  if (!linhas.length || !reforcos.length) return linhas
  const somadas = linhas.map(linha => ({ ...linha }))
  for (const reforco of reforcos) {
    const possiveis = linhasPossiveis(somadas, reforco)
    const linha = possiveis.find(({ previsto }) => previsto) ?? possiveis[0]
    const funcao = reforco.funcao?.trim() || SEM_CARGO
    if (linha) linha.previsto++
    else somadas.push({ funcao, rotulo: funcao, indice: somadas.length, previsto: 1, real: 0, vago: 1 })
  }
  return somadas
}

interface PessoaNoPlantao extends PessoaNoEfetivo {
  funcao: string
  horario: string
}

/**
 * Do posto de que nenhum contrato fala: uma pessoa em cada plantão a que ninguém vem, com a função e as horas de quem falta. Se falta em
 * algum, os outros vão também, sem pedir ninguém: sem eles, quem se chamasse para o dia taparia a noite.
 */
export function linhasDosPlantoes(
  vem: readonly PessoaNoPlantao[],
  faltam: readonly PessoaNoPlantao[],
): LinhaDeCobertura[] {
  const vazios: PessoaNoPlantao[] = []
  for (const pessoa of faltam) {
    const longe = ({ horaEntrada }: PessoaNoPlantao) =>
      (minutosEntreHorarios(horaEntrada, pessoa.horaEntrada) ?? 0) > FOLGA_DO_HORARIO_MIN
    if ([...vem, ...vazios].every(longe)) vazios.push(pessoa)
  }
  if (!vazios.length) return []
  const cheios = new Map(vem.map(pessoa => [`${pessoa.funcao} ${pessoa.horario}`, pessoa]))
  const linhaCom =
    (quantidade: number) =>
    ({ funcao, horario }: PessoaNoPlantao): LinhaPrevista => {
      const { entrada: horaInicio, saida: horaFim } = horasDoTurno(horario)
      return { funcao, quantidade, escala: '', horaInicio, horaFim, horario }
    }
  return linhasDaEquipe([...vazios.map(linhaCom(1)), ...[...cheios.values()].map(linhaCom(0))])
}

/** Cada pessoa conta uma vez só; as que não cabem em linha nenhuma voltam por função, sem `indice`. */
export function casarComAsLinhas(
  linhas: readonly LinhaDeCobertura[],
  pessoas: readonly PessoaNoEfetivo[],
): LinhaDeCobertura[] {
  const casadas = linhas.map(linha => ({ ...linha, real: 0, vago: linha.previsto }))
  const lugarDe = ocupar(casadas, pessoas)
  const fora = new Map<string, LinhaDeCobertura>()
  for (const pessoa of pessoas) {
    if (lugarDe.has(pessoa)) continue
    const chave = chaveDe(pessoa.funcao)
    const funcao = pessoa.funcao?.trim() || SEM_CARGO
    const deFora = fora.get(chave) ?? { funcao, rotulo: funcao, indice: null, previsto: 0, real: 0, vago: 0 }
    fora.set(chave, { ...deFora, real: deFora.real + 1 })
  }
  return [...casadas, ...fora.values()].sort((a, b) => compararTexto(a.rotulo, b.rotulo))
}

/** Quem cobre o dia inteiro ocupa também o turno seguinte do posto, se ninguém lá está. */
export function comQuemDobra(linhas: LinhaDeCobertura[], dobram: readonly PessoaNoEfetivo[]): LinhaDeCobertura[] {
  if (!dobram.length) return linhas
  const contadas = linhas.map(linha => ({ ...linha }))
  for (const { funcao, horaEntrada } of dobram) {
    const servem = contadas.filter(uma => contaNaLinha(uma, chaveDe(funcao)))
    // Num lugar de 24 horas, quem as cobre ocupa só esse.
    if (servem.some(({ horaInicio, horaFim }) => horaInicio && horaInicio === horaFim)) continue
    const doSeguinte = ({ horaInicio }: LinhaDeCobertura) =>
      (minutosEntreHorarios(horaEntrada, horaInicio) ?? 0) >= MINUTOS_DO_DIA / 2 - FOLGA_DO_HORARIO_MIN
    const linha = servem.find(uma => uma.vago && doSeguinte(uma))
    if (!linha) continue
    linha.real++
    linha.vago--
  }
  return contadas
}
