/*
 * Compares the working hours declared in the employee's record with those the current schedule
 * implies, and drafts the correction when they disagree. divergenciaDaJornada picks the schedule
 * in force, gets its code from codigoDaEscala and its night work from temTrabalhoNoturno, and
 * returns null when neither differs. The draft starts as a copy of the declared data and changes
 * only what the schedule can tell; saving it is left to the caller.
 */
import type { JornadaDoContrato } from '@/cadastro/contrato/tipos'
import { tiposDeJornada } from '@/cadastro/dominios'
import type { Funcionario } from '@/cadastro/tipos'
import { folgasDoPadrao, temTrabalhoNoturno } from '../jornada/escala'
import { familiaDaEscala } from '../jornada/familiaDaEscala'
import { lotacaoDeAgora } from '../jornada/lotacaoNoPeriodo'
import type { Jornada, Lotacao } from '../tipos'

export const DOZE_POR_TRINTA_E_SEIS = '2'
export const HORAS_DO_DOZE_POR_TRINTA_E_SEIS = 42

/** O `tpJornada` que a escala dá. */
export function codigoDaEscala(jornada: Jornada): string | null {
  const { tipo, familia, horasDoPlantao } = familiaDaEscala(jornada.tipoJornada)
  if (familia === 'vazia' || familia === 'diarista') return null
  if (tipo === '12x36') return DOZE_POR_TRINTA_E_SEIS
  // Must come after the 12x36 test, so that this type gets its own code whatever its family.
  if (familia === 'ciclo' && !horasDoPlantao) return '3'
  const folgas = folgasDoPadrao(jornada)
  // Day 0 is Sunday: fixed days off [0, 6] give '4', [6] gives '5', and a weekly schedule with
  // none gives '9'.
  return familia === 'semanal' && folgas.length ? (folgas.includes(0) ? '4' : '5') : '9'
}

export interface DivergenciaDaJornada {
  diferencas: ('tipo' | 'noturno')[]
  ficha: { tpJornada: string | null; horNoturno: boolean | null; qtdHrsSem: number | null }
  escala: Pick<Jornada, 'tipoJornada' | 'horaEntrada' | 'horaSaida'> & {
    tpJornada: string | null
    horNoturno: boolean | null
  }
  /** A jornada da ficha, reescrita pela escala. */
  proposta: JornadaDoContrato
  texto: string
}

/**
 * An unknown value yields false, which enumerar leaves out of the sentence.
 */
const comNoturno = (noturno: boolean | null) => noturno !== null && `${noturno ? 'com' : 'sem'} noturno`
const enumerar = (...partes: (string | false | undefined)[]): string => partes.filter(Boolean).join(', ')

const horarioDaEscala = (escala: Jornada) =>
  temTrabalhoNoturno(escala) !== null && `das ${escala.horaEntrada} às ${escala.horaSaida}`

export const descricaoDaEscala = (escala: Jornada): string =>
  enumerar(`Jornada ${escala.tipoJornada?.trim() ?? ''}`.trim(), horarioDaEscala(escala))

/** Só o 12x36 e a noite contam: entre os outros tipos a escala não sabe mais do que a ficha. */
export function divergenciaDaJornada(
  ficha: Pick<Funcionario, 'id' | 'esocial'>,
  lotacoes: readonly Lotacao[],
): DivergenciaDaJornada | null {
  const escala = lotacaoDeAgora(lotacoes, ficha.id)
  if (!escala) return null
  const daFicha = ficha.esocial?.jornada ?? {}
  const declarado = daFicha.tpJornada?.trim()
  const codigo = codigoDaEscala(escala)
  const noturnoDeclarado = typeof daFicha.horNoturno === 'boolean' ? daFicha.horNoturno : null
  const noturno = temTrabalhoNoturno(escala)
  // True only when exactly one side is 12x36: '4' against '2' differs, '4' against '5' does not. A
  // missing code on either side is no difference.
  const mudaOTipo =
    !!declarado && !!codigo && (declarado === DOZE_POR_TRINTA_E_SEIS) !== (codigo === DOZE_POR_TRINTA_E_SEIS)
  // Both sides must be known; an undeclared night flag is not read as "no".
  const mudaANoite = noturnoDeclarado !== null && noturno !== null && noturnoDeclarado !== noturno
  if (!mudaOTipo && !mudaANoite) return null

  const { tipoJornada, horaEntrada, horaSaida } = escala
  const nome = tipoJornada?.trim()
  // The copy leaves the record untouched, and the description is rewritten only if the schedule
  // has usable hours or a type name.
  const proposta = { ...daFicha, ...((noturno !== null || nome) && { dscJorn: descricaoDaEscala(escala) }) }
  if (noturno !== null) proposta.horNoturno = noturno
  if (mudaOTipo) {
    proposta.tpJornada = codigo
    // On leaving 12x36 the old weekly hours no longer hold and the schedule gives no replacement
    // here, so the field is removed; faltamAsHoras looks for that gap. On entering it, 42 is
    // filled in.
    if (codigo !== DOZE_POR_TRINTA_E_SEIS) delete proposta.qtdHrsSem
    else Object.assign(proposta, { qtdHrsSem: HORAS_DO_DOZE_POR_TRINTA_E_SEIS, tmpParc: '0' })
  }
  const tipoDeclarado = tiposDeJornada.find(tipo => tipo.codigo === declarado)?.texto ?? declarado
  const naFicha = enumerar(tipoDeclarado, !!daFicha.qtdHrsSem && `${daFicha.qtdHrsSem} h`, comNoturno(noturnoDeclarado))
  return {
    diferencas: [...(mudaOTipo ? ['tipo' as const] : []), ...(mudaANoite ? ['noturno' as const] : [])],
    ficha: { tpJornada: declarado || null, horNoturno: noturnoDeclarado, qtdHrsSem: daFicha.qtdHrsSem ?? null },
    escala: { tipoJornada, horaEntrada, horaSaida, tpJornada: codigo, horNoturno: noturno },
    proposta,
    texto: `A jornada do eSocial na ficha (${naFicha}) difere da escala (${enumerar(nome, horarioDaEscala(escala), comNoturno(noturno))}) — atualizar?`,
  }
}
