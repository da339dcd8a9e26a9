import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { instanteDoDia } from '@/data/calendario/fuso'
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
import { primeirosNomes } from '../travasDoFechamento'
import { faltasPorFaltaDeBatida } from './faltasPorFaltaDeBatida'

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
  const primeira = comFaltas.flatMap(({ dias }) => dias).sort()[0]!
  const [relogios, abertas] = await Promise.all([
    de.buscar<DispositivoPareado>(`orgs/${ambiente}/dispositivos`),
    de.buscar<ParadaDoRelogio>(`orgs/${ambiente}/relogios_episodios`, {
      filtros: [['abertoEmMs', '>=', instanteDoDia(somarDias(primeira, -PARADA_MAIS_LONGA))]],
    }),
  ])
  const paradas = abertas.filter(({ tipo, tipoAtual }) => tipo === 'sem_sinal' || tipoAtual === 'sem_sinal')
  if (!paradas.length) return []
  const nomes = comFaltas.flatMap(({ pessoa: { func }, dias }) => {
    const lotacao = lotacaoDaFolha(contexto, func)
    if (!lotacao) return []
    const postosEm = postosDoDia(contexto.escalas.get(func.id) ?? [], func)
    const estavaParado = (dia: Dia) => {
      const postos = (postosEm?.(dia) ?? [lotacao.postoId]).flatMap(id => contexto.postos.get(id) ?? [])
      const daqui = relogios
        .filter(relogio => postos.some(({ id, clienteId }) => aparelhoAtendePosto(relogio, id, clienteId)))
        .map(({ id }) => id)
      const entrada = instanteDoDia(dia, minutosDoHorario(jornadaNaData(lotacao, dia).horaEntrada) ?? 0)
      return paradas.some(
        ({ dispositivoId, desdeMs, voltouEmMs, fechadoEmMs }) =>
          daqui.includes(dispositivoId) &&
          (desdeMs ?? 0) < entrada &&
          entrada < (voltouEmMs ?? fechadoEmMs ?? Number.POSITIVE_INFINITY),
      )
    }
    return dias.some(estavaParado) ? (func.nome ?? '') : []
  })
  if (!nomes.length) return []
  return [
    {
      chave: `relogio-parado:${nomes.length}`,
      texto: `Com falta num dia em que o relógio do posto estava sem sinal: ${primeirosNomes(nomes)}. Se trabalharam, digite as batidas antes de fechar.`,
      quantos: nomes.length,
    },
  ]
}
