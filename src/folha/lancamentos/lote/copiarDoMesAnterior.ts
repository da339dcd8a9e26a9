/*
 * Builds a batch from the entries of the previous month. seCopia selects the active, one-off,
 * hand-made ones; copiar then matches each to a person of the current month and rebuilds it under
 * the current rules, so an old entry can come out refused. The lines finally go through
 * marcarRepetidos, like those of the spreadsheet.
 */
import type { Mes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { recusado } from '../../montagem'
import { type ContextoDoLote, lancamentoDaLinha, type PessoaDoMes } from '../lancamentoDaLinha'
import { ehNatureza, NATUREZAS_DO_LANCAMENTO, seLancaAMao } from '../naturezas'
import { recusaDaRubrica } from '../rubricaLiberada'
import type { LancamentoDaPrevia } from '../tipos'
import { type LinhaDoLote, marcarRepetidos, type ResultadoDoLote } from './marcarRepetidos'

// O que repete continua sozinho, e a diferença de um mês se paga uma vez só.
const seCopia = ({ competencia, situacao, recorrente, origem, natureza }: LancamentoDaPrevia, mes: Mes) =>
  competencia === mes &&
  situacao === 'ativo' &&
  !recorrente &&
  origem === 'avulso' &&
  ehNatureza(natureza) &&
  seLancaAMao(natureza) &&
  !NATUREZAS_DO_LANCAMENTO[natureza].pedeOrigem

function copiar(antigo: LancamentoDaPrevia, pessoa: PessoaDoMes | undefined, contexto: ContextoDoLote): LinhaDoLote {
  // The refused line keeps the old name, so the person can see who was left behind.
  if (!pessoa)
    return {
      pessoa: { id: '', nome: antigo.funcionarioNome || 'Colaborador' },
      ...recusado('Não está na folha deste mês (saiu, ou é de outra empresa).'),
    }
  const { natureza, valorCentavos, quantidadeMinutos, verbaZerada, descricao, rubrica } = antigo
  // The rubrica is checked against those the company has in the current context, before any line
  // is built from it.
  const parada = rubrica && recusaDaRubrica(natureza, rubrica, contexto.rubricas(pessoa.empresaId ?? ''))
  if (parada) return { pessoa, ...recusado(parada) }
  const entrada = { natureza, valorCentavos, quantidadeMinutos, verbaZerada, descricao }
  return { pessoa, ...lancamentoDaLinha(pessoa, entrada, contexto, rubrica) }
}

export function copiarDoMesAnterior(
  anteriores: readonly LancamentoDaPrevia[],
  mesAnterior: Mes,
  pessoas: readonly PessoaDoMes[],
  contexto: ContextoDoLote,
): ResultadoDoLote & { foraDaCopia: number } {
  const porId = mapaPorId(pessoas)
  const linhas = anteriores
    .filter(antigo => seCopia(antigo, mesAnterior))
    .map(antigo => copiar(antigo, porId.get(antigo.funcionarioId), contexto))
  // Counts what seCopia left out, not the refusals: of 12 entries with 9 selected and 2 of those
  // refused, this gives 3.
  return { ...marcarRepetidos(linhas, contexto), foraDaCopia: anteriores.length - linhas.length }
}
