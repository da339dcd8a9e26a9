/*
 * Decides whether one day's cell satisfies the agenda filters. The situations table holds, for
 * each key, a label and a test on either the cell or a person; celulaPassaNoFiltro first checks
 * the filters about people and then runs the test of the chosen situation.
 */
import { normalizarTexto } from '@/data/texto/basico'
import { lembrando } from '@/data/texto/lembrando'
import { type CelulaDoDia, deixaAVaga, type PessoaNaCelula } from './celulas'
import { turnoPublicado } from './turno'

/**
 * An entry has one of the two tests. If both were present, daPessoa would win.
 */
interface Situacao {
  rotulo: string
  daCelula?: (celula: CelulaDoDia) => boolean
  daPessoa?: (pessoa: PessoaNaCelula) => boolean
}

/**
 * Someone moved to another post or released for the holiday is not expected here, so 'falta' and
 * 'afastado' skip them.
 */
const ehDaqui = (pessoa: PessoaNaCelula) => !pessoa.remanejadaPara && !pessoa.dispensadaNoFeriado

export const SITUACOES_DA_AGENDA: ReadonlyMap<string, Situacao> = new Map<string, Situacao>([
  ['buraco', { rotulo: 'Com vaga aberta', daCelula: ({ vagos }) => vagos > 0 }],
  ['completo', { rotulo: 'Tudo coberto', daCelula: ({ vagos, totalPrevisto }) => !vagos && totalPrevisto > 0 }],
  ['falta', { rotulo: 'Com falta', daPessoa: p => ehDaqui(p) && (deixaAVaga(p) || p.presenca === 'nao-apareceu') }],
  ['nao-apareceu', { rotulo: 'Não apareceu', daPessoa: ({ presenca }) => presenca === 'nao-apareceu' }],
  ['recusado', { rotulo: 'Não vem', daPessoa: ({ estado }) => estado === 'recusado' }],
  ['afastado', { rotulo: 'Afastado ou de férias', daPessoa: p => ehDaqui(p) && !!(p.afastadaPor || p.impedidaPor) }],
  ['nao-publicado', { rotulo: 'Não publicado', daPessoa: pessoa => !turnoPublicado(pessoa) }],
  ['remanejado', { rotulo: 'Remanejado', daPessoa: ({ remanejadaPara }) => !!remanejadaPara }],
  ['avulso', { rotulo: 'Cobertura avulsa', daPessoa: ({ avulso }) => !!avulso }],
  ['feriado', { rotulo: 'Feriado', daCelula: ({ feriado }) => !!feriado }],
])

export interface FiltroDaAgenda {
  funcao?: string
  vinculo?: string
  jornada?: string
  pessoa?: string
  situacao?: string
}

// O mesmo nome aparece em todos os dias do período.
const emComparacao = lembrando(texto => ({ texto: normalizarTexto(texto).trim() }))

/**
 * Both sides go through the same normalisation, and an empty search is found in any text, even a
 * null one.
 */
export const textoContem = (texto: string | null | undefined, busca: string): boolean =>
  emComparacao(texto ?? '').texto.includes(emComparacao(busca).texto)

const pessoaPassaNoFiltro = (quem: PessoaNaCelula, { funcao, vinculo, jornada, pessoa }: FiltroDaAgenda) =>
  (!funcao || quem.funcao === funcao) &&
  (!vinculo || quem.vinculo === vinculo) &&
  (!jornada || quem.jornada === jornada) &&
  (!pessoa || textoContem(quem.nome, pessoa))

/**
 * The person filters need a single person who meets them all, but the situation may be met by
 * somebody else in the cell. People in outrasFuncoes count for the former and not for the latter.
 */
export function celulaPassaNoFiltro(celula: CelulaDoDia, filtro: FiltroDaAgenda): boolean {
  const passa = (pessoa: PessoaNaCelula) => pessoaPassaNoFiltro(pessoa, filtro)
  const filtraPessoas = filtro.funcao || filtro.vinculo || filtro.jornada || filtro.pessoa
  if (filtraPessoas && !celula.pessoas.some(passa) && !celula.outrasFuncoes.some(passa)) return false
  // An absent or unknown situation leaves both tests undefined, and the cell passes.
  const { daCelula, daPessoa } = SITUACOES_DA_AGENDA.get(filtro.situacao ?? '') ?? {}
  return daPessoa ? celula.pessoas.some(daPessoa) : (daCelula?.(celula) ?? true)
}
