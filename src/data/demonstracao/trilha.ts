/*
 * Makes up a month of audit entries from records already stored in the demonstration. It reads
 * each collection the acts need, then draws for each entry a time, an act and a record, and
 * rebuilds the state before and after the act. The stored record is taken as the present state,
 * and nothing is written here. The seed is fixed, so the result changes only with the records, the
 * authors, the day and the time given.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '../calendario/dias'
import { instanteNoFuso } from '../calendario/fuso'
import type { AutorDaTrilha } from '../trilha/autor'
import type { AcaoDaTrilha, RegistroDeAuditoria } from '../trilha/mudanca'
import { montarRegistroDeAuditoria } from '../trilha/registro'
import { telefoneDeExemplo } from './numeros'
import { criarSorteio, type Sorteio } from './sorteio'

type Campos = Record<string, unknown>

interface Ato {
  /** A entrada da demonstração de quem faz isto todo dia. */
  como: string
  colecao: string
  acao: AcaoDaTrilha
  /** Os campos que eram outros; o registro guardado mostra como ficaram. */
  eram?: (sorteio: Sorteio, registro: Campos) => Campos
}

/**
 * Each line has the same chance, so a collection that appears more often is drawn more often:
 * funcionarios has three of the ten.
 */
const ATOS: readonly Ato[] = [
  { como: 'rh', colecao: 'funcionarios', acao: 'alteracao', eram: sorteio => ({ tel: telefoneDeExemplo(sorteio) }) },
  {
    como: 'rh',
    colecao: 'funcionarios',
    acao: 'alteracao',
    // The salary before was 95% of the present one: 200000 cents now, 190000 then.
    eram: (_, { salarioCentavos }) => ({
      salarioCentavos: Math.round(Number(salarioCentavos) * 0.95),
      cargo: 'Auxiliar',
    }),
  },
  { como: 'rh', colecao: 'funcionarios', acao: 'criacao' },
  { como: 'rh', colecao: 'ferias', acao: 'criacao' },
  { como: 'operacoes', colecao: 'escalas', acao: 'criacao' },
  { como: 'operacoes', colecao: 'ocorrencias', acao: 'criacao' },
  { como: 'operacoes', colecao: 'ocorrencias', acao: 'exclusao' },
  {
    como: 'operacoes',
    colecao: 'postos',
    acao: 'alteracao',
    eram: (_, { fechaNoFeriado }) => ({ fechaNoFeriado: !fechaNoFeriado }),
  },
  { como: 'admin', colecao: 'clientes', acao: 'alteracao', eram: () => ({ email: 'antigo@example.com' }) },
  { como: 'admin', colecao: 'grupos', acao: 'alteracao', eram: () => ({ descricao: '' }) },
]

const DIAS = 30
const POR_DIA = 6

/** O que a equipe fez no último mês, contado como a trilha o conta; nada depois de `agora`. */
export async function trilhaDeExemplo(
  banco: Banco,
  raiz: string,
  autores: ReadonlyMap<string, AutorDaTrilha>,
  hoje: Dia,
  agora: number,
): Promise<RegistroDeAuditoria[]> {
  // Collections repeat among the acts; the set has each one read once.
  const colecoes = [...new Set(ATOS.map(({ colecao }) => colecao))]
  const registros = new Map(
    await Promise.all(
      colecoes.map(async c => [c, await banco.buscar<Campos>(`${raiz}/${c}`, { limite: 100 })] as const),
    ),
  )
  const sorteio = criarSorteio('trilha')
  return Array.from({ length: DIAS * POR_DIA }, (_, i) => {
    // Entries 0 to 5 fall on today, 6 to 11 on yesterday, and so on back to 29 days ago.
    const [ano, mes, dia] = somarDias(hoje, -Math.floor(i / POR_DIA))
      .split('-')
      .map(Number) as [number, number, number]
    const quando = instanteNoFuso(ano, mes, dia, sorteio.inteiro(7, 18), sorteio.inteiro(0, 59))
    const { como, colecao, acao, eram } = sorteio.um(ATOS)
    // Every collection named in the acts needs at least one record, or there is nothing to take
    // apart here.
    const { id, ...registro } = sorteio.um(registros.get(colecao)!)
    // A creation has no before and a deletion has no after; a change puts the old values over a
    // copy of the present record.
    const antes = acao === 'criacao' ? null : { ...registro, ...eram?.(sorteio, registro) }
    const depois = acao === 'exclusao' ? null : registro
    const opcoes = { quando: quando.toISOString(), modoSuporte: false }
    // The future entry is dropped only after its draws are made, so the time of day does not alter
    // the entries that follow.
    return +quando > agora
      ? null
      : montarRegistroDeAuditoria({ acao, colecao, docId: id, antes, depois }, autores.get(como), opcoes)
  }).filter(entrada => !!entrada)
}
