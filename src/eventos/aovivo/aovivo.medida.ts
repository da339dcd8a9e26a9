/*
 * Measures whether the live dashboard stays fast as old nights pile up. It fills two organisations
 * in an in-memory server, one with 730 days of nights and one with only the 60 that the dashboard
 * compares, then times the same opening on both. Each opening reads the two periods and runs the
 * real calculations, checking the profit before the time counts for anything. The result is the
 * ratio between the two, so it depends little on how fast the machine is.
 */
import { DIA_DAS_MEDIDAS as hoje } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { abrirServidor } from '@/servidor'
import { indexarPresencasPorEvento } from '../noite/contasDaNoite'
import { juntarValoresDoEvento, separarValoresDoEvento } from '../noite/valores'
import type { Evento, ValoresDoEvento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { painelDoPeriodo, resumoDosEventos } from './bi'
import { type PeriodoDoPainel, periodoAnterior, ultimosDias } from './periodo'

const DIAS = 30
const NOITES_POR_DIA = 3
const PESSOAS_POR_NOITE = 20
/**
 * The clock is fixed so that the calculations give the same result on each run.
 */
const AGORA = { hojeISO: hoje, agoraHHMM: '12:00' }

/**
 * Builds only the fields filled in below, hence the cast through `unknown`. Each place costs
 * 15,000 cents and is charged at 25,000, the difference that the check in `abrir` relies on.
 */
const noiteDe = (data: string, n: number): Omit<Evento, 'id'> =>
  ({
    data,
    localId: `c${n}`,
    localNome: `Casa ${n}`,
    horaInicio: '22:00',
    horaFim: '04:00',
    status: 'Encerrado',
    vagas: [{ funcao: 'Copa', quantidade: PESSOAS_POR_NOITE, diariaCentavos: 15_000, cobradoCentavos: 25_000 }],
    escalados: Array.from({ length: PESSOAS_POR_NOITE }, (_, p) => ({ prestadorId: `p${p}`, funcao: 'Copa' })),
  }) as unknown as Omit<Evento, 'id'>

/** O painel compara os 30 dias com os 30 de antes: o ambiente sem passado tem só esses. */
export const medir: Medir = async () => {
  // Port 0 lets the system pick a free one, so the measurement does not clash with a server
  // already running.
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const banco = servidor.banco.semGatilhos()
  for (const [ambiente, dias] of [
    ['longo', 730],
    ['curto', 2 * DIAS],
  ] as const)
    for (let dia = 0; dia < dias; dia++) {
      // One batch per day: three nights, each with its event, its values and twenty presences,
      // make 66 writes.
      const lote = banco.lote()
      // Day 0 is `hoje` and the count goes backwards, so the short organisation holds exactly two
      // consecutive windows of 30 days.
      const data = somarDias(hoje, -dia)
      for (let n = 0; n < NOITES_POR_DIA; n++) {
        const eventoId = `${data}-${n}`
        const { evento, valores } = separarValoresDoEvento(noiteDe(data, n))
        lote.criar(`orgs/${ambiente}/eventos/${eventoId}`, evento)
        // The date is repeated in the values because `ler` filters this collection by `data` too.
        lote.criar(`orgs/${ambiente}/eventos_valores/${eventoId}`, { ...valores, data })
        for (const { prestadorId, funcao } of evento.escalados)
          lote.criar(`orgs/${ambiente}/eventos_presencas/${eventoId}__${prestadorId}`, {
            data,
            eventoId,
            prestadorId,
            funcao,
            diariaCentavos: 15_000,
            entradaEm: `${data}T23:00:00.000Z`,
            saidaEm: `${somarDias(data, 1)}T07:00:00.000Z`,
          })
      }
      await banco.escrever(lote)
    }

  // Both ends of the period are included. Values are stored apart from events, so they are joined
  // again by id before the calculation.
  async function ler(ambiente: string, { de, ate }: PeriodoDoPainel) {
    const buscar = <T>(colecao: string) =>
      banco.buscar<T & { id: string }>(`orgs/${ambiente}/${colecao}`, {
        filtros: [
          ['data', '>=', de],
          ['data', '<=', ate],
        ],
      })
    const valores = mapaPorId(await buscar<ValoresDoEvento>('eventos_valores'))
    const eventos = (await buscar<Evento>('eventos')).map(e => juntarValoresDoEvento(e, valores.get(e.id)))
    return [eventos, indexarPresencasPorEvento(await buscar<PresencaDeEvento>('eventos_presencas'))] as const
  }
  const abrir = (ambiente: string) => async () => {
    const periodo = ultimosDias(hoje, DIAS)
    const antes = periodoAnterior(periodo)
    // The two periods are read one after the other, and the reading is part of the time measured.
    const { resumo } = painelDoPeriodo(...(await ler(ambiente, periodo)), periodo, AGORA, [])
    const deAntes = resumoDosEventos(...(await ler(ambiente, antes)), antes, AGORA)
    // 30 days × 3 nights × 20 people × 10,000 cents of profit each = 18,000,000.
    const certo = DIAS * NOITES_POR_DIA * PESSOAS_POR_NOITE * 10_000
    // A query that lost or repeated nights could look fast; a wrong sum stops the measurement
    // instead.
    if (resumo.margem !== certo || deAntes.margem !== certo) throw new Error(`O painel somou ${resumo.margem}.`)
  }
  const valor = await comparar(15, abrir('longo'), abrir('curto'))
  await servidor.fechar()
  return { nome: 'os 30 dias de eventos ao vivo com dois anos de noites ÷ sem nenhum', valor, limite: 1.5 }
}
