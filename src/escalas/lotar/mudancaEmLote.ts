/*
 * Describes one change applied to several lotações at once and answers what it touches, from which
 * day it counts, whether it may be applied and how to title it. For the value fields undefined
 * means leave as is, while null, an empty string or an empty list is still a change. The test for
 * a touched jornada feeds both the dating and the validation. Ending a lotação is a separate path,
 * which the validation refuses to mix with edits.
 */
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { intervaloDeclarado, minutosDoHorario } from '../jornada/escala'
import { MENSAGEM_FOLGA_NOS_SETE_DIAS } from '../jornada/escalaLei'
import { familiaDaEscala } from '../jornada/familiaDaEscala'
import type { Cadastros } from './cadastros'
import { type CampoDoLote, ROTULOS_DOS_CAMPOS, valorNoResumo } from './camposDoLote'
import { folgaNosSeteDias } from './conferirLotacao'

/** O que está ausente fica como está. */
export interface MudancaEmLote {
  encerrar?: boolean
  /** De quem sai do posto. */
  ultimoDia?: Dia
  horario?: { entrada: string; saida: string }
  intervaloMin?: number | null
  tipoJornada?: string
  /** Vazio apaga. */
  diaBase?: Dia
  /** No 12x36, os dias de trabalho viram folga, e os de folga, trabalho. */
  trocarTurma?: boolean
  diasFolga?: number[]
  postoId?: string
  aPartirDe?: Dia
}

/**
 * Compares with undefined instead of testing for truthiness, so intervaloMin null, diaBase '' and
 * diasFolga [] count as changes, while trocarTurma false does not.
 */
export const tocaAJornada = ({
  horario,
  intervaloMin,
  tipoJornada,
  diaBase,
  diasFolga,
  trocarTurma,
}: MudancaEmLote): boolean =>
  !!trocarTurma || [horario, intervaloMin, tipoJornada, diaBase, diasFolga].some(membro => membro !== undefined)

/** Quem só sai do posto tem nele o seu último dia. */
export const valePorData = (mudanca: MudancaEmLote): boolean => tocaAJornada(mudanca) || mudanca.postoId !== undefined

/**
 * A date that is not ISO gives undefined, the same answer as no date, and so does any date on a
 * change that neither touches the jornada nor sets a posto.
 */
export const dataDaMudanca = (mudanca: MudancaEmLote): Dia | undefined =>
  valePorData(mudanca) && ehDiaIso(mudanca.aPartirDe) ? mudanca.aPartirDe : undefined

/** O primeiro dia em que quem o lote tira do posto já não é dele. */
export const diaEmQueSai = ({ encerrar, ultimoDia }: MudancaEmLote): Dia | undefined =>
  encerrar && ehDiaIso(ultimoDia) ? somarDias(ultimoDia, 1) : undefined

function erroDaJornada({ horario, intervaloMin, tipoJornada, diaBase, trocarTurma, diasFolga }: MudancaEmLote) {
  if (horario) {
    const [entrada, saida] = [horario.entrada, horario.saida].map(minutosDoHorario)
    if (entrada === null || saida === null)
      return 'O horário novo está incompleto ou ilegível (use hh:mm nos dois campos).'
    if (entrada === saida) return 'Entrada e saída iguais não são um horário de trabalho.'
  }
  // Null and undefined both skip this check; only a value actually given has to be readable.
  if ((intervaloMin ?? null) !== null && intervaloDeclarado(intervaloMin) === null)
    return 'O intervalo novo é ilegível.'
  if (tipoJornada !== undefined && ['vazia', 'desconhecida'].includes(familiaDaEscala(tipoJornada).familia))
    return `Tipo de escala desconhecido: "${tipoJornada}".`
  if (diaBase && !ehDiaIso(diaBase)) return 'O dia-base novo não é uma data válida.'
  // An empty diaBase, which erases, passes the date check above but still conflicts with the swap,
  // hence the comparison with undefined.
  if (diaBase !== undefined && trocarTurma) return 'Escolha um dia-base OU a troca de turma — os dois juntos se anulam.'
  return folgaNosSeteDias(diasFolga) ? MENSAGEM_FOLGA_NOS_SETE_DIAS : null
}

function erroDoPosto({ postoId }: MudancaEmLote, postoDe: Cadastros['postoDe']): string | null {
  if (postoId === undefined) return null
  const posto = postoDe(postoId)
  if (!posto) return 'O posto escolhido não existe mais.'
  return postoAtivo(posto) ? null : `O posto "${posto.nome}" está desativado — escolha um posto ativo.`
}

export const SEM_MUDANCA = 'Escolha o que mudar.'

export function validarMudancaEmLote(
  mudanca: MudancaEmLote | null | undefined,
  postoDe: Cadastros['postoDe'],
): string | null {
  if (!mudanca) return SEM_MUDANCA
  const edita = tocaAJornada(mudanca) || mudanca.postoId !== undefined
  if (mudanca.encerrar)
    return edita ? 'Encerrar a lotação não se mistura com outra mudança — faça em dois lotes.' : null
  // Jornada errors come first; the posto is looked up only when there are none.
  return edita ? (erroDaJornada(mudanca) ?? erroDoPosto(mudanca, postoDe)) : SEM_MUDANCA
}

export function tituloDoLote(mudanca: MudancaEmLote, nomeDoPosto: Cadastros['nomeDoPosto']): string {
  const { encerrar, horario, trocarTurma } = mudanca
  if (encerrar) return 'tirar do posto (encerrar as lotações)'
  // Yields false for an absent field, which the filter at the end drops; null and empty values
  // still get their text.
  const parte = (campo: CampoDoLote & keyof MudancaEmLote) =>
    mudanca[campo] !== undefined && `${ROTULOS_DOS_CAMPOS[campo]} ${valorNoResumo(campo, mudanca[campo], nomeDoPosto)}`
  // With entrada 06:00, saida 18:00 and trocarTurma, the title reads "horário 06:00–18:00 · troca
  // de turma do 12x36".
  const partes = [
    horario && `horário ${horario.entrada}–${horario.saida}`,
    parte('intervaloMin'),
    parte('tipoJornada'),
    parte('diaBase'),
    trocarTurma && 'troca de turma do 12x36',
    parte('diasFolga'),
    parte('postoId'),
  ]
  return partes.filter(Boolean).join(' · ') || 'nada'
}
