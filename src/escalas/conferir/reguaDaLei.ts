/*
 * Judges one person in one work schedule against the labour rules that do not depend on the week's
 * total. Age and expired documents produce blocks, schedule shape and other postos produce
 * warnings, and documents close to expiry produce infos; montarVeredicto joins the three.
 * Everything about the person is judged at hojeISO, which is why reguaNosDias can run the same
 * check at two dates and merge the results.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { ehVigilante, situacaoDaValidade } from '@/cadastro/validades'
import { type Dia, idade } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { cargaDaEscala, folgasDoPadrao, temTrabalhoNoturno } from '../jornada/escala'
import { repousoCaiNoDomingo } from '../jornada/escalaLei'
import { escalaDePlantao, familiaDaEscala } from '../jornada/familiaDaEscala'
import { horasEmTexto } from '../jornada/horas'
import type { Jornada, VinculoDoTurno } from '../tipos'
import { TRAVA_DOCUMENTO_VENCIDO, TRAVA_MENOR_DE_18 } from './travas'
import { type Bloqueio, juntarConferencias, montarVeredicto, type VeredictoDaLei } from './veredicto'

export type PessoaNaRegua = Partial<Pick<Funcionario, 'dataNasc' | 'cargo' | 'cnvValidade' | 'reciclagemValidade'>>

export interface PedidoDaRegua {
  jornada: Jornada
  pessoa: PessoaNaRegua | null | undefined
  /**
   * The date at which age and documents are judged. It need not be the current day: reguaNosDias
   * passes the first and the last day of the work here.
   */
  hojeISO: Dia
  /** Os nomes dos outros postos em que a pessoa está lotada. */
  outrosPostos?: readonly string[]
  vinculo?: VinculoDoTurno
}

const MAIORIDADE = 18
/** CLT, art. 59: oito horas e duas extras. */
const MAXIMO_POR_DIA_MIN = 10 * 60
const DOMINGO = 0

function bloqueiosDoMenor({ jornada, pessoa, hojeISO }: PedidoDaRegua): Bloqueio[] {
  // Noon without a zone is local time, so the date stays on the intended calendar day. A null age
  // blocks nothing: an unknown birth date is not taken as being under 18.
  const anos = idade(pessoa?.dataNasc, new Date(`${hojeISO}T12:00:00`))
  if (anos === null || anos >= MAIORIDADE) return []
  // Both reasons can apply at once, giving two blocks with the same id, so a release of that id
  // would reach both.
  return [
    !!temTrabalhoNoturno(jornada) &&
      `Tem ${anos} anos: menor de 18 não trabalha entre 22:00 e 05:00 (Constituição, art. 7º, XXXIII; CLT, art. 404).`,
    ehVigilante({ funcao: pessoa?.cargo }) &&
      `Tem ${anos} anos: menor de 18 não trabalha na vigilância, que é atividade perigosa (Constituição, art. 7º, XXXIII).`,
  ].flatMap(texto => (texto ? { id: TRAVA_MENOR_DE_18, texto } : []))
}

const DOCUMENTOS_DO_VIGILANTE = [
  ['cnvValidade', 'A carteira de vigilante (CNV)'],
  ['reciclagemValidade', 'A reciclagem'],
] as const

function documentosEm(situacao: 'vencido' | 'vencendo', { pessoa, hojeISO }: PedidoDaRegua) {
  if (!pessoa || !ehVigilante({ funcao: pessoa.cargo })) return []
  return DOCUMENTOS_DO_VIGILANTE.filter(([campo]) => situacaoDaValidade(pessoa[campo], hojeISO) === situacao).map(
    ([campo, nome]) => ({ nome, dia: diaBr(pessoa[campo]) }),
  )
}

/**
 * A cycle is judged by whether its rest reaches a Sunday counting from diaBase, a weekly pattern
 * by its listed days off. Rest on Saturday alone gives true; a list that includes 0, Sunday, gives
 * false.
 */
function nuncaFolgaNoDomingo(jornada: Jornada): boolean {
  const { tipo, familia, cicloDias } = familiaDaEscala(jornada.tipoJornada)
  if (cicloDias) return !repousoCaiNoDomingo(tipo, cicloDias, jornada.diaBase)
  const folgas = folgasDoPadrao(jornada)
  return familia === 'semanal' && folgas.length > 0 && !folgas.includes(DOMINGO)
}

function avisosDoEmpregado({ jornada }: PedidoDaRegua): string[] {
  const { minutos } = cargaDaEscala(jornada)
  // Exactly 600 minutes passes and 601 warns. Plantão schedules are exempt, since their long day
  // is part of the pattern.
  const longa = minutos > MAXIMO_POR_DIA_MIN && !escalaDePlantao(jornada.tipoJornada)
  return [
    longa &&
      `São ${horasEmTexto(minutos)} de trabalho no dia: fora do plantão, a lei permite no máximo 10h, já com as extras (CLT, art. 59).`,
    nuncaFolgaNoDomingo(jornada) &&
      'Nesta escala a folga nunca cai no domingo: a lei pede revezamento, com um domingo de folga de tempos em tempos (CLT, art. 67).',
  ].filter(aviso => aviso !== false)
}

/** O que a lei diz de pôr esta pessoa nesta jornada, fora a soma da semana. */
export function reguaDaLei(pedido: PedidoDaRegua): VeredictoDaLei {
  // A request with no vinculo is treated as CLT and gets the employee warnings. Other values skip
  // those warnings but keep the blocks and infos.
  const { outrosPostos = [], vinculo = 'clt' } = pedido
  const vencidos = documentosEm('vencido', pedido).map(({ nome, dia }) => ({
    id: TRAVA_DOCUMENTO_VENCIDO,
    texto: `${nome} venceu em ${dia}: sem ela em dia, o vigilante não pode assumir posto.`,
  }))
  // The sentence is built even with no other posto, and is used below just when outrosPostos has
  // entries. The Set keeps a repeated name from being listed twice.
  const segundoPosto = `Já tem lotação ativa em ${[...new Set(outrosPostos)].join(', ')}: as horas dos postos se somam, e os horários não podem se cruzar.`
  return montarVeredicto({
    bloqueios: [...bloqueiosDoMenor(pedido), ...vencidos],
    avisos: [...(vinculo === 'clt' ? avisosDoEmpregado(pedido) : []), ...(outrosPostos.length ? [segundoPosto] : [])],
    infos: documentosEm('vencendo', pedido).map(({ nome, dia }) => `${nome} vence em ${dia}.`),
  })
}

/** Para quem só vai nestes dias, na ordem: a idade barra no primeiro, e o documento, no último. */
export const reguaNosDias = (pedido: Omit<PedidoDaRegua, 'hojeISO'>, dias: readonly Dia[]): VeredictoDaLei =>
  juntarConferencias(...[dias[0], dias.at(-1)].flatMap(hojeISO => (hojeISO ? reguaDaLei({ ...pedido, hojeISO }) : [])))
