/*
 * Tells whether a nature code exists in Tabela 03 and is in force in a given month, with a message
 * for the person when it is not. One code may have several periods, so the table is grouped by
 * code and the right period is then chosen by date.
 */
import { ehMes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { TABELA_03 } from '@/esocial/rubricas/tabela03'

const POR_CODIGO = agruparPor(TABELA_03, ({ codigo }) => codigo)

function porQueNaoExiste(codigo: string): string {
  if (/^\d{4}$/.test(codigo)) return `A natureza ${codigo} não existe na Tabela 03 do eSocial.`
  return codigo ? 'A natureza da rubrica (Tabela 03) tem 4 números.' : 'Falta a natureza da rubrica (Tabela 03).'
}

export function naturezaNaData(
  natureza: string | null | undefined,
  mes?: string,
): { existe: boolean; vigente: boolean; nome: string | null; motivo: string | null } {
  const codigo = natureza?.trim() ?? ''
  const linhas = POR_CODIGO.get(codigo)
  if (!linhas) return { existe: false, vigente: false, nome: null, motivo: porQueNaoExiste(codigo) }

  const dia = `${mes}-01`
  // The first day of the month decides: for 2026-03 the period must include 2026-03-01, and no end
  // means still open. Without a valid month the last period listed is taken as in force.
  const emVigor = ehMes(mes) ? linhas.find(({ inicio, fim }) => inicio <= dia && (!fim || fim >= dia)) : linhas.at(-1)
  if (emVigor) return { existe: true, vigente: true, nome: emVigor.nome, motivo: null }

  // Prefers the last listed period that ended before the month; if none did, the nature has not
  // started yet and the first period supplies the date.
  const encerrada = linhas.findLast(({ fim }) => fim && fim < dia)
  const { nome, inicio, fim } = encerrada ?? linhas[0]!
  const motivo = encerrada
    ? `A natureza ${codigo} (${nome}) foi ENCERRADA pelo governo em ${diaBr(fim)} — o eSocial recusa rubrica com esta natureza a partir de ${mesBr(mes)}. Escolha a natureza que a substituiu.`
    : `A natureza ${codigo} (${nome}) só passa a valer em ${diaBr(inicio)}.`
  return { existe: true, vigente: false, nome, motivo }
}
