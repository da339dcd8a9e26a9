/*
 * Builds a test that tells whether a clock's silence in a given hour means nothing. It first finds
 * the clock's posts and the days on which all of them have unusual hours, then works out who
 * serves there and when they start or end. The function it returns does no reads: it only consults
 * the sets prepared here.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { ausenciasDaFrequencia } from '@/escalas/agenda/rotulosDeAusencia'
import { buscasDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import { diasDosTurnos, type PeriodoEmMs, servicosNosPostos } from '@/escalas/valendo/servicosNosPostos'
import { postosDoRelogio } from '../../bater/postosDoRelogio'
import type { AjusteDeFrequencia, DispositivoPareado } from '../../tipos'
import { indiceDaHora, MS_POR_HORA } from '../telemetria/falhas'
import { MS_POR_MINUTO } from '../tempo'

/** Quem entra às 7h tanto bate às 6h50 como às 7h10. */
const FOLGA_DA_BATIDA_MS = 30 * MS_POR_MINUTO

/**
 * Diz as horas em que o silêncio do relógio não quer dizer nada: com os postos dele fechados, ou num feriado, só se espera uma batida
 * quando alguém entra ou sai do serviço.
 */
export async function horasSemNinguem(
  banco: Banco,
  ambiente: string,
  relogio: DispositivoPareado,
  periodo: PeriodoEmMs,
): Promise<(hora: number) => boolean> {
  const ler = leitorDoAmbiente(banco, ambiente)
  // Listed posts take precedence; the whole client is used only when there are none. With neither,
  // the list is empty and no hour is excused.
  const ids = postosDoRelogio(relogio)
  const [postos, config] = await Promise.all([
    ids.length || relogio.clienteId
      ? ler('postos', ids.length ? [CAMPO_ID, 'in', ids] : ['clienteId', '==', relogio.clienteId])
      : [],
    banco.ler<FeriadosDoAmbiente>(`orgs/${ambiente}/config/dp`),
  ])
  const dias = diasDosTurnos(periodo)
  const { diferentes } = expedientesDosPostos({ postos, config })
  const nosDiferentes = postos.map(({ id }) => diferentes(id, dias))
  // If even one post has no unusual day in the period, no hour could pass the `every` below, so
  // the remaining reads are spared.
  if (!postos.length || nosDiferentes.some(({ size }) => !size)) return () => false
  const ehDiferente = (hora: number) => nosDiferentes.every(doPosto => doPosto.has(diaNoFuso(hora * MS_POR_HORA)))

  const nosPostos: Filtro = ['postoId', 'in', postos.map(({ id }) => id)]
  const noPeriodo: Filtro[] = [
    ['data', '>=', dias.de],
    ['data', '<=', dias.ate],
  ]
  // These reads by post only reveal who works there. The next round goes by person, which also
  // brings in their shifts at other posts.
  const [daqui, turnosDaqui] = await Promise.all([ler('escalas', nosPostos), ler('turnos', nosPostos, ...noPeriodo)])
  const lotacoes = daqui.filter(lotacaoEmVigor)
  const pessoas = [...new Set([...lotacoes, ...turnosDaqui].map(({ funcionarioId }) => funcionarioId))]
  if (!pessoas.length) return ehDiferente
  const delas: Filtro = ['funcionarioId', 'in', pessoas]
  const buscas = buscasDoPonto(dias)
  const [funcionarios, turnosDelas, lancadas, ajustes, ferias] = await Promise.all([
    ler('funcionarios_quadro', [CAMPO_ID, 'in', pessoas]),
    ler('turnos', delas, ...noPeriodo),
    ler('ocorrencias', delas, ...buscas.ocorrencias.filtros),
    ler<AjusteDeFrequencia>('frequencia_ajustes', delas, ...buscas.ajustes.filtros),
    ler('ferias', delas, ...buscas.ferias.filtros),
  ])
  const ocorrencias = [...lancadas, ...ausenciasDaFrequencia(ajustes)]
  // The same shift can come from both reads; merging by id keeps it once.
  const turnos = [...mapaPorId([...turnosDaqui, ...turnosDelas]).values()]
  const servicos = servicosNosPostos({ postos, lotacoes, turnos, funcionarios, ocorrencias, ferias, config }, periodo)
  // Marks the hours touched by half an hour either side of each start and end. A start at 7:00
  // gives 6:30 and 7:30, so hours 6 and 7 still expect a punch. The two ends are enough, as the
  // span is just one hour long.
  const comBatida = new Set(
    servicos
      .flatMap(({ deMs, ateMs }) => [deMs, ateMs])
      .flatMap(ms => [ms - FOLGA_DA_BATIDA_MS, ms + FOLGA_DA_BATIDA_MS].map(indiceDaHora)),
  )
  return hora => ehDiferente(hora) && !comBatida.has(hora)
}
