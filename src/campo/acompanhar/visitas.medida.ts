/*
 * Builds made-up route executions and returns two ratios of heavy load over light load, each with
 * the limit it is held to. One ratio opens a server in memory, seeds one environment with 730 days
 * and another with 30, and compares the reads the screen makes. The other needs no server: it
 * passes executions straight to the summaries and the printed report. Both draw on the same
 * `execucao` builder and count their days back from `HOJE`.
 */
import { comparar, type Medida, type Medir } from '@ferramentas/medidas/medida'
import { somarDias } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { lerExecucaoVisita } from '../visitar/leitura'
import { montarVisitasDaRota } from '../visitar/visitaEstado'
import { papelDasVisitas } from './periodo/papelDasVisitas'
import { resumoPorPosto, resumoPorSupervisor } from './relatorio/visitaPostoRelatorio'

/**
 * A fixed day keeps the seeded dates and the query ranges aligned, whatever day the measure runs
 * on.
 */
const HOJE = '2026-09-30'
const ROTAS = 8

const parada = (postoId: string) => ({
  postoId,
  postoNome: postoId,
  clienteId: 'c',
  clienteNome: 'C',
  lat: -22.9,
  lng: -43.2,
  raioM: 100,
  ordem: 1,
})

/** Uma rota de quatro postos, com a trilha de um dia inteiro. */
function execucao(rota: number, data: string) {
  const comeco = Date.parse(`${data}T11:00:00Z`)
  // The route number is part of each id, so routes share no posts: 10 routes give 40 distinct
  // posts and 100 give 400.
  const postosIds = Array.from({ length: 4 }, (_, i) => `p${rota}-${i}`)
  return {
    rotaId: `r${rota}`,
    rotaNome: 'Rota',
    supervisorId: `f${rota}`,
    supervisorNome: `Sup ${rota}`,
    data,
    iniciadaEm: new Date(comeco).toISOString(),
    finalizadaEm: null,
    clientesIds: ['c'],
    postosIds,
    visitas: montarVisitasDaRota({
      paradas: postosIds.map(parada),
      obrigacoes: ['Fachada'],
      checklistId: null,
      checklistNome: null,
    }).map(visita => ({ ...visita, chegadaEm: new Date(comeco + 60_000).toISOString(), resumo: 'Em ordem.' })),
    trilha: Array.from({ length: 100 }, (_, i) => ({
      lat: -22.9 + i / 1e4,
      lng: -43.2,
      em: new Date(comeco + i * 75_000).toISOString(),
    })),
    status: 'concluida' as const,
  }
}

/** O que "Visitas / Rotas" pede ao abrir, e ao passar a "Período". */
async function aTelaDepoisDeDoisAnos(): Promise<Medida> {
  const { banco, fechar } = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const semear = async (ambiente: string, dias: number) => {
    // The count starts at zero, so `HOJE` itself is seeded: 30 days run from 2026-09-30 back to
    // 2026-09-01.
    for (let atras = 0; atras < dias; atras++) {
      // One batch per day holds 8 documents, so 'antiga' ends with 5840 executions and 'nova' with
      // 240.
      const doDia = banco.lote()
      const dia = somarDias(HOJE, -atras)
      for (let rota = 0; rota < ROTAS; rota++)
        doDia.criar(`orgs/${ambiente}/visitas_execucoes/r${rota}-${dia}`, execucao(rota, dia))
      await banco.semGatilhos().escrever(doDia)
    }
  }
  await semear('antiga', 730)
  await semear('nova', 30)
  // Both environments answer the same three queries. Every seeded execution is 'concluida', so
  // none of them matches the status filter, and the last query spans seven days, today included.
  const abrir = (ambiente: string) => {
    const colecao = `orgs/${ambiente}/visitas_execucoes`
    return Promise.all([
      banco.buscar(colecao, { filtros: [['data', '==', HOJE]] }),
      banco.buscar(colecao, { filtros: [['status', 'in', ['em_andamento', 'aguardando_aprovacao']]] }),
      banco.buscar(`orgs/${ambiente}/visitas_sem_trilha`, {
        filtros: [
          ['data', '>=', somarDias(HOJE, -6)],
          ['data', '<=', HOJE],
        ],
      }),
    ])
  }
  // The old environment goes first because the result is read as the first over the second. A
  // limit of 1.5 means that two years of history may cost little more than a month.
  const valor = await comparar(
    41,
    () => abrir('antiga'),
    () => abrir('nova'),
  )
  await fechar()
  return { nome: 'abrir "Visitas / Rotas" com dois anos de registros ÷ com um mês', valor, limite: 1.5 }
}

/** A cobertura e o relatório de um mês. */
async function dezVezesMaisRotas(): Promise<Medida> {
  // The remainder picks the route and the quotient the days back: with 10 routes, i = 25 gives
  // route 5 on 2026-09-28.
  const doMes = (rotas: number) =>
    Array.from({ length: rotas * 30 }, (_, i) =>
      lerExecucaoVisita(execucao(i % rotas, somarDias(HOJE, -Math.floor(i / rotas))), `e${i}`),
    )
  const contar = (execucoes: ReturnType<typeof doMes>) => {
    // Each route repeats on 30 days, so the set reduces its posts to one entry each.
    const postos = [...new Set(execucoes.flatMap(({ postosIds }) => postosIds))].map(id => ({ id, nome: id }))
    resumoPorPosto(postos, execucoes)
    resumoPorSupervisor(execucoes)
    papelDasVisitas({
      periodo: { de: somarDias(HOJE, -29), ate: HOJE },
      execucoes,
      fotos: {},
      marca: { empresa: 'A' },
      nomeDoPosto: id => id,
    })
  }
  const muitas = doMes(100)
  const poucas = doMes(10)
  // The data grows tenfold, so work that grows in proportion lands near 10 and fits under 12,
  // while quadratic work would head for 100.
  const valor = await comparar(
    5,
    () => contar(muitas),
    () => contar(poucas),
  )
  return { nome: 'a cobertura e o relatório de um mês de 100 rotas ÷ de 10', valor, limite: 12 }
}

export const medir: Medir = async () => [await dezVezesMaisRotas(), await aTelaDepoisDeDoisAnos()]
