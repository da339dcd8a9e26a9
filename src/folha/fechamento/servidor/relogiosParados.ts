/*
 * Warns when an absence for lack of punches falls on a day when the clock serving the person's
 * post had no signal at the start of the shift. Absences are gathered first, because the earliest
 * one sets how far back the clock stoppages are read. Each absence is then crossed with the
 * stoppages and with the posts of that day, and the matches become one warning grouped by post.
 */
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { somarDias } from '@/data/calendario/dias'
import { instanteDoDia } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { emLista } from '@/data/texto/basico'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { ParadaDoRelogio } from '@/ponto/aparelhos/saude/saude'
import { aparelhoAtendePosto } from '@/ponto/bater/postosDoRelogio'
import type { DispositivoPareado } from '@/ponto/tipos'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { lotacaoDaFolha } from '../../calculo/trabalhoDoMes'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { faltasPorFaltaDeBatida } from '../../previa/faltasPorFaltaDeBatida'
import { primeirosNomes } from '../travasDoFechamento'

/** Um relógio que ninguém conserta nem desativa continua parado. */
const PARADA_MAIS_LONGA = 62

/** Antes de descontar o dia a quem devia bater num relógio sem sinal, alguém confere o papel. */
export async function ressalvaDosRelogiosParados(
  de: Banco | Transacao,
  ambiente: string,
  contexto: ContextoDaFolha,
  pessoas: readonly PessoaDaPrevia[],
): Promise<RessalvaDaFolha[]> {
  const faltasDe = faltasPorFaltaDeBatida(contexto)
  const comFaltas = pessoas.flatMap(pessoa => {
    const dias = faltasDe(pessoa).outras
    return dias.length ? { pessoa, dias } : []
  })
  if (!comFaltas.length) return []
  // The list can't be empty here, since people without such days were dropped above. If the
  // earliest absence is 10 March 2024, stoppages opened from 8 January on are read.
  const primeira = comFaltas.flatMap(({ dias }) => dias).sort()[0]!
  const [relogios, abertas] = await Promise.all([
    de.buscar<DispositivoPareado>(`orgs/${ambiente}/dispositivos`),
    de.buscar<ParadaDoRelogio>(`orgs/${ambiente}/relogios_episodios`, {
      filtros: [['abertoEmMs', '>=', instanteDoDia(somarDias(primeira, -PARADA_MAIS_LONGA))]],
    }),
  ])
  // A stoppage counts if it began as loss of signal or is one now, even when its type changed in
  // between.
  const paradas = abertas.filter(({ tipo, tipoAtual }) => tipo === 'sem_sinal' || tipoAtual === 'sem_sinal')
  if (!paradas.length) return []
  const casos = comFaltas.flatMap(({ pessoa: { func }, dias }) => {
    const lotacao = lotacaoDaFolha(contexto, func)
    if (!lotacao) return []
    const postosEm = postosDoDia(contexto.escalas.get(func.id) ?? [], func)
    return dias.flatMap(dia => {
      // A shift without a readable start time is tested at midnight.
      const entrada = instanteDoDia(dia, minutosDoHorario(jornadaNaData(lotacao, dia).horaEntrada) ?? 0)
      // What matters is the moment of entry: a clock down from 07:50 to 08:10 covers an 08:00
      // shift, but one back at 07:59 doesn't. A stoppage with no end recorded is taken as still
      // going on.
      const parados = paradas.flatMap(({ dispositivoId, desdeMs, voltouEmMs, fechadoEmMs }) =>
        (desdeMs ?? 0) < entrada && entrada < (voltouEmMs ?? fechadoEmMs ?? Number.POSITIVE_INFINITY)
          ? relogios.filter(({ id }) => id === dispositivoId)
          : [],
      )
      // The post in the payroll assignment is used only when the schedule gives no answer for the
      // day; an empty list from it stays empty.
      return (postosEm?.(dia) ?? [lotacao.postoId])
        .flatMap(id => contexto.postos.get(id) ?? [])
        .filter(({ id, clienteId }) => parados.some(relogio => aparelhoAtendePosto(relogio, id, clienteId)))
        .map(posto => ({ func, posto, dia }))
    })
  })
  if (!casos.length) return []
  // Repeated days are collapsed by person, not by name, so two people with the same name still
  // count as two.
  const nomes = [...new Set(casos.map(({ func }) => func))].map(({ nome }) => nome ?? '')
  // De muita gente só cabem alguns nomes: pelo posto e pelos dias acham-se os outros.
  const onde = [...agruparPor(casos, ({ posto }) => posto)].map(
    ([{ nome }, doPosto]) => `${nome} (${[...new Set(doPosto.map(({ dia }) => dia))].sort().map(diaEMes).join(', ')})`,
  )
  return [
    {
      chave: `relogio-parado:${nomes.length}`,
      texto: `Com falta num dia em que o relógio do posto estava sem sinal: ${primeirosNomes(nomes)}, em ${emLista(onde)}. Se trabalharam, digite as batidas antes de fechar.`,
      quantos: nomes.length,
    },
  ]
}
