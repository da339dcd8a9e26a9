/*
 * Loads an environment's records, runs the month calculation on them and saves a document per
 * month under `indicadores_operacao`. `medirOperacao` chooses the months and the last finished day
 * of each, `medirMes` gathers the records and runs the tasks, and `lerEntradas` streams the
 * punches, the bulkiest input. `semPressa` is carried down to both the reading and the
 * calculation, to leave room for other work. The month is the document's key, so measuring again
 * writes to the same place.
 */
import type { Banco, Busca } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, mesAnterior, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { descansar, emFatias } from '@/data/trabalho/emFatias'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { periodoDasBatidas } from '@/faturamento/medir/apurarMedicao'
import { lerPontoDeTodos } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import type { Ponto } from '@/ponto/tipos'
import type { RondaSemTrilha } from '@/rondas/acompanhar/rondaSemTrilha'
import type { Ronda } from '@/rondas/tipos'
import type { MesMedido } from '../../propostas/tipos'
import { entradasDoMes, medidorDoMes, type RegistrosDoMes } from '../medirMes'

interface Pedido {
  competencia: Mes
  ate: Dia
  agora: Date
  semPressa: boolean
}

/** Das batidas do mês ficam só as entradas, e delas o que diz quem entrou, onde, quando e como. */
async function lerEntradas(banco: Banco, raiz: string, { competencia, semPressa }: Pedido): Promise<Ponto[]> {
  const { de, ate } = periodoDasBatidas(competencia)
  // A punch's `data` is a full instant, and '2026-12-31T11:00' sorts after '2026-12-31'. Comparing
  // with `<=` would lose the last day, so the limit is strictly before the following day.
  const filtros: Busca['filtros'] = [
    ['data', '>=', de],
    ['data', '<', somarDias(ate, 1)],
  ]
  const entradas: Ponto[] = []
  for await (const pagina of banco.paginas<Ponto>(`${raiz}/pontos`, { filtros })) {
    // Copies just the fields the calculation uses, so full punch documents are not kept in memory
    // page after page. A field newly needed there must be added here too, or it will be undefined.
    for (const { id, funcionarioId, tipo, data, metodo, postoId, cobertura } of entradasDoMes(pagina))
      entradas.push({ id, funcionarioId, tipo, data, metodo, postoId, cobertura })
    if (semPressa) await descansar()
  }
  return entradas
}

async function medirMes(banco: Banco, ambiente: string, pedido: Pedido): Promise<MesMedido> {
  const { competencia, ate, agora, semPressa } = pedido
  const raiz = `orgs/${ambiente}`
  const todos = <T>(colecao: string, filtros: Busca['filtros'] = []) =>
    banco.buscar<T>(`${raiz}/${colecao}`, { filtros })
  // The awaits run one after another, so this month has one read under way at a time.
  const registros: RegistrosDoMes = {
    competencia,
    ate,
    agora,
    funcionarios: await todos<Funcionario>('funcionarios'),
    lotacoes: await todos<Lotacao>('escalas'),
    postos: await todos<Posto>('postos'),
    rondas: await todos<Ronda>('rondas'),
    execucoes: await todos<RondaSemTrilha>('rondas_sem_trilha', [
      ['data', '>=', `${competencia}-01`],
      ['data', '<=', ate],
    ]),
    registros: await lerPontoDeTodos(banco, ambiente, { de: `${competencia}-01`, ate }),
    entradas: await lerEntradas(banco, raiz, pedido),
    avulsos: await todos<Turno>('turnos', [
      ['origem', '==', 'avulso'],
      ['data', '>=', `${competencia}-01`],
      ['data', '<=', ate],
    ]),
    dp: await banco.ler<NonNullable<RegistrosDoMes['dp']>>(`${raiz}/config/dp`),
  }
  const { tarefas, resultado } = medidorDoMes(registros)
  // The result is taken only after the slices have finished, when the counters are complete.
  await emFatias(tarefas, fazer => fazer(), { semPressa })
  return resultado()
}

/** O mês passado e este, até ontem: o que se corrige no ponto ainda muda o mês que acabou. */
export async function medirOperacao(
  banco: Banco,
  ambiente: string,
  agora = new Date(),
  { semPressa = false } = {},
): Promise<void> {
  const hoje = diaNoFuso(agora)
  const ontem = somarDias(hoje, -1)
  const mes = hoje.slice(0, 7)
  for (const competencia of [mesAnterior(mes), mes]) {
    // Sorting ISO days as text puts the earlier one first. On 2026-12-04, November ends at
    // '2026-11-30' and December at '2026-12-03'. The default merely satisfies the type, since the
    // array has two items.
    const [ate = ontem] = [ultimoDiaDoMes(competencia), ontem].sort()
    // On the 1st, yesterday belongs to the previous month, so the current month has no finished
    // day and is skipped.
    if (!ate.startsWith(competencia)) continue
    // The id goes into the path and is left out of the stored body.
    const { id, ...medido } = await medirMes(banco, ambiente, { competencia, ate, agora, semPressa })
    await banco.gravar(`orgs/${ambiente}/indicadores_operacao/${id}`, medido)
  }
}
