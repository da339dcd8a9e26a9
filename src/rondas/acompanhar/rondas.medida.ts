/*
 * Measures whether the reads behind the rounds screen grow slower as history builds up. It starts
 * a server in memory, seeds one environment with 730 days and another with 7, and compares the
 * same reads in both. The result carries a limit of 1.5.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { instanteDaHora } from '../baseamento/janelas'

const HOJE = '2026-09-30'
const RONDAS = 20

const execucao = (ronda: number, data: Dia) => {
  const comeco = instanteDaHora(data, '22:00')
  const em = (minuto: number) => new Date(comeco + minuto * 60_000).toISOString()
  // One round of the last day is left open, so the query by status has a single match in each
  // environment.
  const emCurso = data === HOJE && ronda === 0
  return {
    rondaId: `r${ronda}`,
    rondaNome: 'Perímetro',
    clienteId: 'c',
    postoId: `p${ronda}`,
    visivelA: [`p${ronda}`],
    data,
    iniciadaEm: em(0),
    finalizadaEm: emCurso ? null : em(40),
    status: emCurso ? 'em_andamento' : 'concluida',
    passagens: Array.from({ length: 6 }, (_, i) => ({ checkpointId: `${i}`, nome: 'Ponto', em: em(i * 6) })),
    trilha: Array.from({ length: 40 }, (_, i) => ({ lat: -22.9, lng: -43.2, em: em(i) })),
    totalCheckpoints: 6,
  }
}

/** O que "Rondas" pede ao abrir, e ao passar a "Agora" e a "Feitas". */
export const medir: Medir = async () => {
  const { banco, fechar } = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const semear = async (ambiente: string, dias: number) => {
    // One batch per day, going backwards from `HOJE`: 20 rounds a day make 14,600 executions in
    // 'antiga' and 140 in 'nova'.
    for (let atras = 0; atras < dias; atras++) {
      const dia = somarDias(HOJE, -atras)
      const doDia = banco.lote()
      for (let ronda = 0; ronda < RONDAS; ronda++)
        doDia.criar(`orgs/${ambiente}/rondas_execucoes/r${ronda}-${dia}`, execucao(ronda, dia))
      await banco.semGatilhos().escrever(doDia)
    }
  }
  await semear('antiga', 730)
  await semear('nova', 7)
  const abrir = (ambiente: string) => {
    const colecao = `orgs/${ambiente}/rondas_sem_trilha`
    // Both ends are included: `desde(1)` covers two days and `desde(6)` seven, exactly what 'nova'
    // holds. The older environment therefore differs in what lies outside the range, not in what
    // matches.
    const desde = (dias: number) =>
      banco.buscar(colecao, {
        filtros: [
          ['data', '>=', somarDias(HOJE, -dias)],
          ['data', '<=', HOJE],
        ],
      })
    return Promise.all([desde(1), banco.buscar(colecao, { filtros: [['status', '==', 'em_andamento']] }), desde(6)])
  }
  const valor = await comparar(
    41,
    () => abrir('antiga'),
    () => abrir('nova'),
  )
  await fechar()
  return [{ nome: 'abrir "Rondas" com dois anos de execuções ÷ com uma semana', valor, limite: 1.5 }]
}
